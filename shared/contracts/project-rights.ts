import { z } from 'zod';

export const ProjectRole = z.enum(['OWNER', 'ADMIN', 'EDITOR', 'VIEWER']);
export type ProjectRole = z.infer<typeof ProjectRole>;

type Roles = ReadonlySet<string | null | undefined>;
export const PROJECT_WRITE_ROLES: Roles = new Set(['OWNER', 'ADMIN', 'EDITOR']);
export const PROJECT_MANAGE_ROLES: Roles = new Set(['OWNER', 'ADMIN']);

type Project = { userId: string; status: string };
type Member = { userId: string; role: ProjectRole };

/**
 * What a user may do in a project; nothing while the project isn't known. The service checks every request itself.
 */
export function rightsIn(project: Project | undefined, members: readonly Member[], userId: string) {
  const isOwner = project?.userId === userId;
  const memberRole = members.find((member) => member.userId === userId)?.role;
  const role = isOwner ? 'OWNER' : memberRole;
  const isActive = project?.status === 'ACTIVE';
  const canWrite = isActive && PROJECT_WRITE_ROLES.has(role);
  return {
    /** Designs, test cases, plans, runners and their results; runs and explorations on this computer. */
    canWrite,
    /** Milestones, invitations, the project's title and logo. */
    canManage: isActive && PROJECT_MANAGE_ROLES.has(role),
    /** The settings. They stay open in an archived project, or nobody could reopen it. */
    canConfigure: PROJECT_MANAGE_ROLES.has(role),
    /**
     * Scenarios, and the secrets that they type. A member with the role OWNER who doesn't own the project may only
     * read them.
     */
    canAuthor: canWrite && (isOwner || memberRole !== 'OWNER'),
    /** Deletes the project, hands it over and pays for it. */
    isOwner,
  };
}

export type ProjectRights = ReturnType<typeof rightsIn>;
