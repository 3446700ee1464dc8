/*
 * Issues, reports and revokes the short-lived codes that pair a plug-in with a project. A code is
 * a random number below 100 million, padded to eight digits, so 4217 becomes 00004217.
 */
import { randomInt } from 'node:crypto';
import { del, get, post, type Route } from '../../core/routes.ts';
import type { FigmaPairing } from '../../records/designs.ts';

const tenMinutes = 600_000;
const path = '/api/projects/:projectId/figma-plugin/pairings';

/** The page's side of a pairing. The plug-in's side is played through the records. */
export const figmaPairingRoutes: Route[] = [
  post(path, { right: 'write' }, ({ project, db, clock }) =>
    db.figmaPairings.add({
      projectId: project.id,
      code: String(randomInt(100_000_000)).padStart(8, '0'),
      status: 'ISSUED',
      expiresAt: clock.iso(tenMinutes),
    }),
  ),

  get(`${path}/:pairingId`, { right: 'read' }, ({ project, params, db, clock }): FigmaPairing => {
    const pairing = db.figmaPairings.get(params.pairingId, project);
    // Expiry is worked out on reading and never stored here: the row stays ISSUED. A pairing in
    // any other status keeps it after the time has passed.
    const isOver = pairing.status === 'ISSUED' && Date.parse(pairing.expiresAt) <= clock.now();
    return isOver ? { ...pairing, status: 'EXPIRED' } : pairing;
  }),

  del(`${path}/:pairingId`, { right: 'write' }, ({ project, params, db }) => {
    db.figmaPairings.change(db.figmaPairings.get(params.pairingId, project), { status: 'REVOKED' });
  }),
];
