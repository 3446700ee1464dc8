/*
 * Invites people to a project by e-mail address and lets managers resend or withdraw the
 * invitation. Each sending, first or repeated, gets its outcome from the address alone and stores
 * it on the invitation. Who may hand out which role is decided by the same rule as for members.
 */
import { z } from 'zod';
import { refuse } from '../../core/refusal.ts';
import { roleIn } from '../../core/rights.ts';
import { del, get, post, type Route } from '../../core/routes.ts';
import { mustBeAllowedToGive } from './members.ts';

const twoWeeks = 14 * 24 * 3_600_000;
const path = '/api/projects/:projectId/invitations';

/**
 * The address is lowercased, so the lookups below find it however it was typed.
 */
const Invited = z.object({ email: z.email().toLowerCase(), role: z.enum(['VIEWER', 'QA', 'ADMIN']) });

export const invitationRoutes: Route[] = [
  get(path, { right: 'read' }, ({ project, db }) => db.invitations.where({ projectId: project.id }).all()),

  post(
    path,
    { right: 'manage', body: Invited, invalid: 'api.error.projectMember.emailAndRoleInvalid' },
    ({ project, user, body: { email, role: asked }, db, clock }) => {
      // Clients say QA for the role that is stored as EDITOR.
      const role = asked === 'QA' ? 'EDITOR' : asked;
      mustBeAllowedToGive(role, project, user);
      const known = db.users.where({ email }).first();
      // Someone with an account but no role in this project can still be invited.
      if (known && roleIn(db, project, known.id)) refuse(409, 'api.error.projectMember.alreadyExists');
      if (db.invitations.where({ projectId: project.id, email, status: 'PENDING' }).count() > 0) {
        refuse(409, 'api.error.projectMember.alreadyExists', { message: `${email} is already invited.` });
      }
      const invitation = db.invitations.add({
        projectId: project.id,
        email,
        role,
        status: 'PENDING',
        ...deliveryTo(email, clock.iso()),
        expiresAt: clock.iso(twoWeeks),
      });
      // A failed delivery still leaves a pending invitation; the client learns of it by
      // emailDelivered being false.
      return { ...invitation, emailDelivered: invitation.deliveryStatus === 'SENT' };
    },
  ),

  post(`${path}/:invitationId/resend`, { right: 'manage' }, ({ project, params, db, clock }) => {
    const invitation = db.invitations.get(params.invitationId, project);
    // Only the delivery fields are renewed; the expiry stays as first set.
    db.invitations.change(invitation, deliveryTo(invitation.email, clock.iso()));
  }),

  del(`${path}/:invitationId`, { right: 'manage' }, ({ project, params, db }) => {
    db.invitations.remove(db.invitations.get(params.invitationId, project));
  }),
];

/** No mail leaves this service; addresses that begin with "bounce" play those that no mail reaches. */
function deliveryTo(email: string, now: string) {
  return email.startsWith('bounce')
    ? ({ deliveryStatus: 'FAILED', lastDeliveredAt: null, lastDeliveryError: 'Mailbox not found' } as const)
    : ({ deliveryStatus: 'SENT', lastDeliveredAt: now, lastDeliveryError: null } as const);
}
