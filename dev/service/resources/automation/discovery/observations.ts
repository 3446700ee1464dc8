/*
 * Takes in a screen in three calls: reserve an upload for its picture, confirm the uploaded
 * content, then report the observation that refers to it. The picture's record links the calls,
 * and an observation is accepted once that record is STORED. Each call first passes mustExplore,
 * which ties it to the run's current state and to the session that holds the phone. When a screen
 * is stored, placeOf decides whether it is a new place or one already known, and the explorer's
 * memory builds its map from that.
 */
import { z } from 'zod';
import { DISCOVERY_LIMITS } from '../../../../../shared/contracts/discovery/discovery-limits.ts';
import {
  DiscoveryObservation,
  ObservationImageUploadReply,
  ObservationImageUploadRequest,
  ObservationReceipt,
} from '../../../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import { ScopeId } from '../../../../../shared/contracts/primitives.ts';
import type { Route } from '../../../core/routes.ts';
import type { DiscoveryRun, ObservedScreen } from '../../../records/discovery.ts';
import type { StoredFile } from '../../../records/files.ts';
import type { Records } from '../../../records/records.ts';
import { isOver as hasRunOut, reservationLength, uploadForm } from '../../object-store.ts';
import { checksumOf, contentOf } from '../../stored-files.ts';
import { tapsOf } from './explorer/memory.ts';
import { mustHold } from './phone-hold.ts';
import { refuseDiscovery } from './refuse-discovery.ts';
import { type AgentCall, agentStep, onlyOnce } from './run-routes.ts';
import { advance, mustBe, mustStandAt } from './run-state.ts';

/**
 * Repeats the fields of the reservation, so that the confirmation can be checked against the same
 * checksum and answered by the same uploadReply.
 */
const UploadCompletion = z.strictObject({ ...ObservationImageUploadRequest.shape, uploadId: ScopeId });

/** The way in of what the device shows: first the picture, then what can be done there. */
export const observationRoutes: Route[] = [
  agentStep('images/upload-url', ObservationImageUploadRequest, ObservationImageUploadReply, (call) => {
    const { run, body, db, clock, objectStore } = call;
    mustExplore(call);
    const checksumSha256 = base64Of(body.imageChecksum);
    const ofRun = { userId: run.userId, projectId: run.projectId, checksumSha256 };
    const pictures = db.files.where(ofRun).all();
    // The same picture may exist in other runs of this user and project, but only a copy in this
    // run's folder spares the upload, as announcedPicture refuses files from elsewhere.
    const held = pictures.find((file) => file.status === 'STORED' && file.key.startsWith(folderOf(run)));
    // A stored copy comes first, then the reservation of an earlier try with the same key; a new
    // record is added only when there is neither.
    const file =
      held ??
      pictures.find((file) => file.idempotencyKey === body.idempotencyKey) ??
      db.files.add({
        ...ofRun,
        key: `${folderOf(run)}${body.idempotencyKey}.png`,
        contentType: 'image/png',
        size: body.sizeBytes,
        idempotencyKey: body.idempotencyKey,
        status: 'RESERVED',
        expiresAt: clock.iso(reservationLength),
      });
    // Without a form the client has nothing to send, since the content is already here.
    const upload = held ? null : uploadForm(file, objectStore);
    return { ...uploadReply(call, file), expiresAt: clock.iso(reservationLength), upload };
  }),

  agentStep('images/complete', UploadCompletion, ObservationImageUploadReply, (call) => {
    const { body, db, clock } = call;
    mustExplore(call);
    const file = announcedPicture(call, body);
    if (file.status === 'RESERVED' || hasRunOut(file, clock.now())) refuseDiscovery('UPLOAD_INVALID');
    // The announced checksum is just a claim until the received bytes are hashed. STORED is set
    // after they match, and observations rely on that.
    if (checksumOf(contentOf(db, file)) !== file.checksumSha256) refuseDiscovery('UPLOAD_INVALID');
    const stored = db.files.change(file, { status: 'STORED' });
    return { ...uploadReply(call, stored), upload: null };
  }),

  agentStep('observations', DiscoveryObservation, ObservationReceipt, (call) => {
    const { run, body, db } = call;
    return onlyOnce(call, run, `observation ${body.observationRef}`, body, () => {
      mustExplore(call);
      // The lease token and the expected version concern the request and not the screen, so they
      // are kept out of the record.
      const { leaseToken: _, expectedRunVersion: __, ...seen } = body;
      // Sights are numbered without gaps: after 7 only 8 is accepted, so a lost or doubled report
      // shows at once.
      const sequence = db.observedScreens.where({ runId: run.id }).highest('sequence') + 1;
      if (seen.sequence !== sequence) refuseDiscovery('VERSION_CONFLICT');
      if (sequence > DISCOVERY_LIMITS.observations) refuseDiscovery('QUOTA_EXCEEDED');
      if (announcedPicture(call, seen.image).status !== 'STORED') refuseDiscovery('UPLOAD_INVALID');
      // The place is worked out before the record is added, so the new screen is compared with
      // earlier ones and never with itself.
      db.observedScreens.add({ ...seen, runId: run.id, place: placeOf(db, run, seen) });
      const { version } = advance(call, run, 'SCREEN_OBSERVED');
      const { observationRef, screenRef } = seen;
      const accepted = { acceptedRunVersion: version, currentRunVersion: version };
      return { observationRef, screenRef, sequence, ...accepted, replayed: false };
    });
  }),
];

/** What every write of an exploring session has to fulfil. */
export function mustExplore(
  call: AgentCall<{ expectedRunVersion: number; executionEpoch: number; leaseToken: string }>,
): void {
  mustStandAt(call.run, call.body);
  mustHold(call, call.run, call.body.leaseToken);
  mustBe(call.run, 'EXPLORING');
}

/**
 * Echoes what the request named and takes the progress from the file, so reserving and completing
 * report in the same form.
 */
function uploadReply({ body }: AgentCall<ObservationImageUploadRequest>, file: StoredFile) {
  return {
    uploadId: file.id,
    observationRef: body.observationRef,
    executionEpoch: body.executionEpoch,
    runVersion: body.expectedRunVersion,
    imageChecksum: body.imageChecksum,
    completed: file.status === 'STORED',
    expiresAt: file.expiresAt,
  };
}

function announcedPicture(
  { db, run }: AgentCall<unknown>,
  { uploadId, imageChecksum }: { uploadId: string; imageChecksum: string },
): StoredFile {
  // An upload id alone proves little: the file must lie in this run's folder and have the checksum
  // that the request names.
  const file = db.files.find(uploadId);
  if (!file?.key.startsWith(folderOf(run))) return refuseDiscovery('UPLOAD_INVALID');
  return file.checksumSha256 === base64Of(imageChecksum) ? file : refuseDiscovery('UPLOAD_INVALID');
}

/**
 * The closing slash matters for the prefix tests, as without it a run id that begins another one
 * would match that run's files too.
 */
const folderOf = (run: DiscoveryRun) => `projects/${run.projectId}/explorations/${run.id}/`;
/**
 * Requests carry checksums in hex, file records in base64, so one must be converted before
 * comparing: ffff becomes //8=.
 */
const base64Of = (hex: string) => Buffer.from(hex, 'hex').toString('base64');

/**
 * Scrolling leads nowhere else; apart from that a screen is known by its kind or, where that isn't told, by its looks. As
 * those change while it loads, waiting leads nowhere else then.
 */
function placeOf(
  db: Records,
  run: DiscoveryRun,
  seen: Pick<ObservedScreen, 'screenRef' | 'screenKey' | 'candidates'>,
): string {
  const ofRun = { runId: run.id };
  // The action still being dispatched is the one that led to this screen; its step tells what was
  // done and on which sight.
  const underWay = db.discoveryTransitions.where({ ...ofRun, phase: 'DISPATCHING' }).first();
  const step = db.decidedSteps.where({ ...ofRun, actionKey: underWay?.actionKey ?? '' }).first();
  const { screenRef, screenKey } = seen;
  const type = step?.decision.action?.type;
  if (step && (type === 'SCROLL' || (type === 'WAIT' && !screenKey))) {
    const { observationRef } = step;
    const before = db.observedScreens.where({ ...ofRun, observationRef }).first();
    if (before) return before.place;
  }
  // A known key settles the place without a look at the elements. The first screen with a new key
  // gives its own screenRef as the name of the place.
  if (screenKey) return db.observedScreens.where({ ...ofRun, screenKey }).first()?.place ?? screenRef;
  const known = db.observedScreens.where(ofRun).all();
  const isSame = (other: ObservedScreen) => other.screenRef === screenRef || looksAlike(other, seen);
  return known.find(isSame)?.place ?? screenRef;
}

/** Whether two screens offer much the same, as the pages of all articles do. */
function looksAlike(
  one: Pick<ObservedScreen, 'candidates'>,
  other: Pick<ObservedScreen, 'candidates'>,
): boolean {
  // The defaults only satisfy the type checker, as two screens always give two lists.
  const [offered = [], others = []] = [one, other].map((screen) => tapsOf(screen).map(({ text }) => text));
  const shared = offered.filter((text) => others.includes(text));
  // More than 80 percent of the longer list must be shared: with ten taps each, nine are enough
  // and eight are not. Two screens without taps compare 0 with 0 and so are not alike, which keeps
  // blank screens from merging.
  return shared.length > Math.max(offered.length, others.length) * 0.8;
}
