/*
 * Lists, adds, changes and removes the members of a project. Being allowed to manage is not enough
 * for every step: the owner's membership is fixed here, and administrators are the owner's
 * business alone. The rule for giving roles is shared with invitations.
 */
import { z } from 'zod';
import { refuse } from '../../core/refusal.ts';
import { roleIn } from '../../core/rights.ts';
import { del, get, patch, post, type Route } from '../../core/routes.ts';
import { type Member, type Project, Role } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import { shownPerson } from '../people.ts';

const largestTeam = 500;

export const memberRoutes: Route[] = [
  get('/api/projects/:projectId/members', { right: 'read' }, ({ project, db }) => {
    // Adding stops at the same limit, so a team grown through this route is listed in full.
    const members = db.members.where({ projectId: project.id }).slice(0, largestTeam);
    return members.map((member) => shownMember(db, member));
  }),

  post(
    '/api/projects/:projectId/members',
    {
      right: 'manage',
      body: z.object({ email: z.email().toLowerCase(), role: Role }),
      invalid: 'api.error.projectMember.emailAndRoleInvalid',
    },
    ({ project, user, body, db }) => {
      mustBeAllowedToGive(body.role, project, user);
      // Only people who already have an account can be added directly.
      const invited = db.users.where({ email: body.email }).first();
      if (!invited) return refuse(404, 'api.error.projectMember.userNotFound');
      if (roleIn(db, project, invited.id)) refuse(409, 'api.error.projectMember.alreadyExists');
      // With 500 members present, the next one is refused.
      if (db.members.where({ projectId: project.id }).count() >= largestTeam) {
        refuse(413, 'api.error.projectMember.capacityExceeded');
      }
      return shownMember(db, db.members.add({ projectId: project.id, userId: invited.id, role: body.role }));
    },
  ),

  patch(
    '/api/projects/:projectId/members/:memberId',
    { right: 'manage', body: z.object({ role: Role }), invalid: 'api.error.projectMember.roleInvalid' },
    ({ project, user, params, body, db }) => {
      const member = db.members.get(params.memberId, project);
      if (member.role === 'OWNER') refuse(409, 'api.error.projectMember.ownerRoleImmutable');
      mustBeAllowedToGive(body.role, project, user);
      // The old role counts as well as the new one. An administrator who tries to make another a
      // VIEWER passes the check above but is refused here.
      if (member.role === 'ADMIN') mustBeAllowedToGive('ADMIN', project, user);
      return shownMember(db, db.members.change(member, { role: body.role }));
    },
  ),

  del('/api/projects/:projectId/members/:memberId', { right: 'manage' }, ({ project, user, params, db }) => {
    const member = db.members.get(params.memberId, project);
    if (member.role === 'OWNER') refuse(409, 'api.error.projectMember.ownerRoleImmutable');
    // This also keeps administrators from removing themselves.
    if (member.role === 'ADMIN' && user.id !== project.userId) {
      refuse(403, 'api.error.projectMember.adminRemoveOwnerOnly');
    }
    db.members.remove(member);
  }),
];

/** Only the owner makes administrators, and nobody makes a second owner. */
export function mustBeAllowedToGive(role: Role, project: Project, user: { id: string }): void {
  if (role === 'OWNER') refuse(400, 'api.error.projectMember.roleInvalid');
  // The owner is whoever project.userId names, so that field has to agree with the OWNER
  // membership.
  if (role === 'ADMIN' && user.id !== project.userId) refuse(403, 'api.error.projectMember.adminOnlyOwner');
}

function shownMember(db: Records, member: Member) {
  return { ...member, user: shownPerson(db, member.userId, 'id', 'name', 'email', 'profileImageUrl') };
}
