/*
 * Works out a user's role from ownership or the member record, and turns it into the project or a
 * refusal. projectFor checks in a fixed order: id, membership, role, then archived state.
 */
import type { User } from '../records/people.ts';
import type { Project, Role } from '../records/projects.ts';
import type { Records } from '../records/records.ts';
import { type RefusalKey, refuse } from './refusal.ts';

const rolesWith = {
  read: ['OWNER', 'ADMIN', 'EDITOR', 'VIEWER'],
  write: ['OWNER', 'ADMIN', 'EDITOR'],
  manage: ['OWNER', 'ADMIN'],
} satisfies Record<string, Role[]>;

export type Right = keyof typeof rolesWith | 'own';

/** The project, for somebody with this right in it; whoever is no member learns nothing of it. */
export function projectFor(
  db: Records,
  user: User,
  id: unknown,
  right: Right,
  readOnly: RefusalKey = 'api.error.forbidden',
): Project {
  const project = typeof id === 'string' ? db.projects.find(id) : refuse(400, 'api.error.projectIdRequired');
  const role = project && roleIn(db, project, user.id);
  // A missing project and a missing role give the same 404, so only members see a 403.
  if (!project || !role) return refuse(404, 'api.error.project.notFound');
  // The empty list for own matches no role, so an ADMIN gets 403 and only the owner's id passes.
  const roles: readonly Role[] = right === 'own' ? [] : rolesWith[right];
  if (project.userId !== user.id && !roles.includes(role)) refuse(403, 'api.error.forbidden');
  // Binds the owner too, but only for write; the other rights still reach an archived project.
  if (right === 'write' && project.status === 'ARCHIVED') refuse(403, readOnly);
  return project;
}

/** For somebody who reads the project already. */
export function mayWrite(db: Records, project: Project, user: User): boolean {
  return roleIn(db, project, user.id) !== 'VIEWER' && project.status === 'ACTIVE';
}

export function roleIn(db: Records, project: Project, userId: string): Role | undefined {
  if (project.userId === userId) return 'OWNER';
  return db.members.where({ projectId: project.id, userId }).first()?.role;
}
