export const projectKeys = {
  all: ['projects'],
  detail: (projectId: string) => ['projects', projectId],
};

export const projectDeletionKey = ['project-deletion'];

export const projectMemberKeys = {
  all: ['projectMembers'],
  list: (projectId: string) => ['projectMembers', 'list', projectId],
};

/** What decides over a user's rights in a project. */
export const projectRightsKeys = (projectId: string) => [
  projectKeys.detail(projectId),
  projectMemberKeys.list(projectId),
];
