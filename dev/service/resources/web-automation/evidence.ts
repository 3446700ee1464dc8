/*
 * Serves the screenshots of a web run to readers and takes them in from the computer that runs it.
 * Uploading goes through a reservation, the transfer to the object store, and a report of
 * completion or failure; each of these writing routes calls claimedRun before it touches a
 * picture. Reading routes list what is stored and hand out signed addresses of short life. Whether
 * a picture is there depends on the status of its file, while a failed upload is marked on the
 * picture.
 */
import { z } from 'zod';
import {
  type EvidenceArtifact,
  type EvidenceUploadReply,
  EvidenceUploadRequest,
  type WebEvidenceAccess,
  type WebEvidenceList,
} from '../../../../shared/contracts/web-runs/web-evidence.ts';
import { Id } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { Answer, get, post, type Route } from '../../core/routes.ts';
import type { Records } from '../../records/records.ts';
import { isOver, uploadForm } from '../object-store.ts';
import { checksumOf, contentOf } from '../stored-files.ts';
import { claimedRun } from './computers.ts';
import {
  knownPicture,
  mostPictures,
  type Picture,
  pictureOf,
  picturesOf,
  reservePicture,
  shownPicture,
} from './pictures.ts';

const path = '/api/projects/:projectId/automation-runs/:runId/evidence';
const conflict = 'api.error.webEvidence.conflict';
/** Pages ask for a new address before this one ends. */
const addressLifetime = 60_000;

/** Pictures of the tested pages: stored by the computer that runs the test, looked at by people. */
export const webEvidenceRoutes: Route[] = [
  get(
    path,
    { right: 'read', query: z.object({ sourceStepId: Id.optional() }) },
    ({ project, params, query: { sourceStepId }, db, clock }): WebEvidenceList => {
      const { id: runId } = db.webRuns.get(params.runId, project);
      // One source step may stand for several steps of the run, so its id is turned into a list.
      // Without a sourceStepId this stays undefined and every picture is wanted.
      const steps = sourceStepId && db.webSteps.where({ runId, sourceStepId }).values('id');
      const isWanted = (stepId: string | null) => !steps || steps.includes(stepId ?? '');
      const pictures = picturesOf(db, { id: runId }).filter(({ picture }) => isWanted(picture.stepId));
      const stored = pictures.filter(({ file }) => file.status === 'STORED');
      // A reservation that ran out or was reported as failed is no longer waited for, so the
      // pending count can reach zero even if some bytes never arrive.
      const isAwaited = ({ file, picture }: Picture) =>
        file.status !== 'STORED' && !picture.hasFailed && !isOver(file, clock.now());
      // Failures are counted from the events of the run and not from the hasFailed marks of the
      // pictures.
      const failures = failuresOf(db, runId, isWanted);
      // Blocked captures are also failures and are taken out of the failed count: five failures
      // with two blocked give a failedCount of 3 and a blockedCount of 2.
      const blocked = failures.filter((code) => code === 'EVIDENCE_CAPTURE_BLOCKED').length;
      return {
        ...(sourceStepId && { sourceStepId }),
        artifacts: stored.slice(0, mostPictures).map((found) => shownPicture(clock, found)),
        pendingCount: Math.min(pictures.filter(isAwaited).length, mostPictures),
        failedCount: Math.min(failures.length - blocked, mostPictures),
        blockedCount: Math.min(blocked, mostPictures),
      };
    },
  ),

  get(
    `${path}/:artifactId/access`,
    { right: 'read' },
    ({ project, params, db, clock, addresses, objectStore }): WebEvidenceAccess => {
      const found = pictureOf(db, db.webRuns.get(params.runId, project), params.artifactId);
      // The path may hold the id of the upload instead, so the id for the reply is taken from the
      // picture that was found.
      const { id: artifactId, status } = shownPicture(clock, found);
      if (status === 'EXPIRED') refuse(404, 'api.error.webEvidence.expired');
      if (found.file.status !== 'STORED') refuse(404, 'api.error.webEvidence.unavailable');
      const { key } = found.file;
      // The key contains slashes, which must be encoded to keep it a single segment of the path.
      // Signature and reply use the same lifetime of one minute.
      const url = `${objectStore}/stored/${encodeURIComponent(key)}?${addresses.sign(key, addressLifetime)}`;
      return { artifactId, url, expiresAt: clock.iso(addressLifetime) };
    },
  ),

  post(
    `${path}/uploads`,
    { right: 'write', body: EvidenceUploadRequest, invalid: 'api.error.webEvidence.invalid' },
    ({ project, user, params, body, db, clock, headers, objectStore }) => {
      const run = claimedRun({ db, headers }, user, project, params.runId);
      // A repeated request finds its earlier reservation here; a new one is made only when the
      // idempotency key is unknown.
      const found = knownPicture(db, run, body) ?? reservePicture(db, clock, run, user.id, body);
      const { file, picture } = found;
      const isStored = file.status === 'STORED';
      if (picture.hasFailed || isOver(file, clock.now())) refuse(409, conflict);
      // Two deadlines are told apart: expiresAt ends the time in which the picture can be viewed,
      // uploadExpiresAt the time for sending its bytes. Either artifact or upload is null, so the
      // computer can tell whether there is still something to send.
      const reply: EvidenceUploadReply = {
        uploadId: file.id,
        expiresAt: picture.expiresAt,
        uploadExpiresAt: file.expiresAt,
        artifact: isStored ? shownPicture(clock, found) : null,
        upload: isStored ? null : uploadForm(file, objectStore),
      };
      return new Answer(201, reply);
    },
  ),

  post(
    `${path}/uploads/:uploadId/complete`,
    { right: 'write', body: z.strictObject({}) },
    ({ project, user, params, db, clock, headers }): EvidenceArtifact => {
      const run = claimedRun({ db, headers }, user, project, params.runId);
      const { file, picture } = pictureOf(db, run, params.uploadId);
      // A file that is still RESERVED has not received its bytes, so there is nothing to compare
      // yet.
      if (file.status === 'RESERVED' || picture.hasFailed || isOver(file, clock.now())) refuse(409, conflict);
      if (checksumOf(contentOf(db, file)) !== file.checksumSha256) {
        refuse(400, 'api.error.webEvidence.invalid');
      }
      // The status changes only after the checksum matched, and from then on the picture appears
      // in the list and can be given an address.
      return shownPicture(clock, { picture, file: db.files.change(file, { status: 'STORED' }) });
    },
  ),

  post(
    `${path}/uploads/:uploadId/fail`,
    { right: 'write', body: z.strictObject({ code: z.literal('EVIDENCE_UPLOAD_FAILED') }) },
    ({ project, user, params, db, headers }) => {
      const run = claimedRun({ db, headers }, user, project, params.runId);
      const { file, picture } = pictureOf(db, run, params.uploadId);
      // A failure reported after completion changes nothing, so a stored picture stays visible.
      if (file.status !== 'STORED') db.webPictures.change(picture, { hasFailed: true });
    },
  ),
];

/** Why pictures are missing, as the computer told it. */
function failuresOf(db: Records, runId: string, isWanted: (stepId: string | null) => boolean): string[] {
  // Events of other kinds, and those of steps that are not wanted, become empty lists and vanish
  // in the flattening, which leaves one error code per failure.
  const events = db.webEvents.where({ runId }).all();
  return events.flatMap(({ event }) =>
    event.type === 'EVIDENCE_STATE' && event.payload.status === 'FAILED' && isWanted(event.stepId)
      ? event.payload.errorCode
      : [],
  );
}
