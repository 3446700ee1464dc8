import { useOnlineStatus } from '../../transport/online-status.ts';
import { useCurrentUser } from '../current-user.ts';
import { useProjectMembers } from './project-members.ts';
import type { ProjectRole } from './project-records.ts';
import { useProject } from './projects.ts';

type Roles = ReadonlySet<string | null | undefined>;
export const PROJECT_WRITE_ROLES: Roles = new Set(['OWNER', 'ADMIN', 'EDITOR']);
export const PROJECT_MANAGE_ROLES: Roles = new Set(['OWNER', 'ADMIN']);

export type ProjectPermission = {
  canWrite: boolean;
  canManage: boolean;
  isError: boolean;
  isLoading: boolean;
};

/**
 * What the signed-in user may do in a project, to shape its screens; the service decides every access itself.
 * An owner's rights never wait for the member list.
 */
export function useProjectPermission(projectId: string): ProjectPermission {
  const online = useOnlineStatus();
  const project = useProject(projectId);
  const user = useCurrentUser();
  const members = useProjectMembers(projectId);

  const isOwner = project.data !== undefined && project.data.userId === user.data?.id;
  const role = isOwner ? 'OWNER' : members.data?.find((member) => member.userId === user.data?.id)?.role;
  const reads = isOwner ? [project, user] : [project, user, members];
  const isError = reads.some((read) => read.isError);
  const isLoading = reads.some((read) => read.isLoading);
  const isKnown = online && !isError && !isLoading;
  return {
    canWrite: isKnown && PROJECT_WRITE_ROLES.has(role),
    canManage: isKnown && PROJECT_MANAGE_ROLES.has(role),
    isError,
    isLoading,
  };
}

/** The role by which a member may act: only the user whom the project names is its owner. */
export function resolveProjectRole(
  ownerId: string | undefined,
  userId: string,
  memberRole: ProjectRole | undefined,
): ProjectRole | null {
  if (ownerId === userId) return 'OWNER';
  if (memberRole === 'OWNER') return 'VIEWER';
  return memberRole ?? null;
}
