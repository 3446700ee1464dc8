export const projectKeys = {
  all: ['projects'],
  detail: (projectId: string) => ['projects', projectId],
};

export const projectDeletionKey = ['project-deletion'];

export const projectMemberKeys = {
  all: ['projectMembers'],
  list: (projectId: string) => ['projectMembers', 'list', projectId],
};
