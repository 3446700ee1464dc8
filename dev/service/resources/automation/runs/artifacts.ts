/*
 * Moves the evidence of an attempt from the agent to the people who look at it. The agent first
 * reserves a file and gets an upload form, then sends the bytes elsewhere, and finally asks for
 * completion, which compares their checksum with the one announced. The file's status carries this
 * progress: RESERVED files stay out of the list, and only STORED ones can be downloaded. Agents
 * are checked by attempt, project and fencing token, people by their right to read the run.
 */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import {
  ArtifactCompletionRequest,
  type ArtifactRecord,
  FinalScreenshotUploadRequest,
} from '../../../../../shared/contracts/mobile-runs/artifacts.ts';
import { having } from '../../../core/input.ts';
import { refuse } from '../../../core/refusal.ts';
import { get, Plain, post, type Route } from '../../../core/routes.ts';
import type { Agent } from '../../../records/agents.ts';
import type { StoredFile } from '../../../records/files.ts';
import type { Artifact } from '../../../records/mobile-runs.ts';
import type { User } from '../../../records/people.ts';
import type { Records } from '../../../records/records.ts';
import { isOver, reservationLength, uploadForm } from '../../object-store.ts';
import { checksumOf, contentOf } from '../../stored-files.ts';
import { ownAttempt } from './agent-reports.ts';
import { reachableRun } from './runs.ts';

const path = '/api/mobile-automation/artifacts';
const conflict = 'api.error.mobileArtifact.conflict';
/** How long evidence can be opened. */
export const retention = 30 * 86_400_000;
const pageSize = 20;

/** The files that show what happened in an attempt: left by its agent, looked at by people. */
export const artifactRoutes: Route[] = [
  post(
    `${path}/upload-url`,
    { caller: 'agent', right: 'write', body: FinalScreenshotUploadRequest },
    ({ agent, project, body, db, clock, objectStore }) => {
      // Comes first, so an agent that has lost the attempt cannot reserve anything under it.
      const runId = runOf(db, agent, body);
      const { idempotencyKey, attemptId, kind, mimeType, fileSizeBytes, checksumSha256 } = body;
      // The idempotency key counts per user, so a repeated request finds the file that it reserved
      // before instead of making a second one.
      const known = db.files.where({ idempotencyKey, userId: agent.userId }).first();
      const folder = `projects/${project.id}/runs/${runId}/attempts/${attemptId}/${kind.toLowerCase()}/`;
      // The key may be used again only for the same content in the same place. The folder ends in
      // a slash, so the prefix cannot match a longer kind or attempt id by accident. Another
      // project, run, attempt, kind or checksum is a conflict.
      if (known && !(known.key.startsWith(folder) && known.checksumSha256 === checksumSha256)) {
        refuse(409, conflict);
      }
      const file =
        known ??
        db.files.add({
          key: `${folder}${randomUUID()}.png`,
          userId: agent.userId,
          projectId: project.id,
          contentType: mimeType,
          size: fileSizeBytes,
          checksumSha256,
          idempotencyKey,
          status: 'RESERVED',
          expiresAt: clock.iso(reservationLength),
        });
      const { id: uploadId, key: objectKey, expiresAt } = file;
      const reservation = { uploadId, objectKey, expiresAt };
      const artifact = db.artifacts.where({ fileId: file.id }).first();
      // A repeat after completion gets the finished artifact and no upload form, so the agent need
      // not send the bytes again.
      if (artifact && file.status === 'STORED') {
        return { ...reservation, completed: true, upload: null, artifact: shownArtifact(artifact, file) };
      }
      // This isOver is the object store's check of a file against the clock, not the one in
      // attempts.ts that looks at an attempt's status.
      if (isOver(file, clock.now())) refuse(409, 'api.error.mobileArtifact.reservationExpired');
      // A repeated request keeps the artifact it has. The 30 days therefore run from the first
      // reservation, not from the upload or its completion.
      if (!artifact) {
        db.artifacts.add({ attemptId, kind, fileId: file.id, expiresAt: clock.iso(retention) });
      }
      return { ...reservation, completed: false, upload: uploadForm(file, objectStore) };
    },
  ),

  post(
    `${path}/complete`,
    { caller: 'agent', right: 'write', body: having(ArtifactCompletionRequest, 'fencingToken') },
    ({ agent, body, db, clock }) => {
      runOf(db, agent, body);
      // The upload has to belong to the attempt whose token was just checked; otherwise a valid
      // token for one attempt would complete the file of another.
      const artifact = db.artifacts.where({ fileId: body.uploadId, attemptId: body.attemptId }).first();
      const file = db.files.find(artifact?.fileId);
      if (!artifact || file?.key !== body.objectKey) return refuse(404, 'api.error.notFound');
      if (isOver(file, clock.now())) refuse(409, 'api.error.mobileArtifact.reservationExpired');
      // A file that is still RESERVED has nothing to verify, so it is refused before its content
      // is read.
      if (file.status === 'RESERVED') refuse(409, conflict);
      // Compares the bytes that really arrived with the checksum kept at reservation. On a
      // mismatch the status stays as it was, so the file does not become downloadable.
      if (checksumOf(contentOf(db, file)) !== file.checksumSha256) {
        refuse(400, 'api.error.file.uploadVerification.integrityMismatch');
      }
      return shownArtifact(artifact, db.files.change(file, { status: 'STORED' }));
    },
  ),

  get(
    '/api/mobile-automation/attempts/:attemptId/artifacts',
    { query: z.object({ cursor: z.string().optional() }) },
    ({ user, params: { attemptId }, query: { cursor }, db, clock }) => {
      reachableRun(db, user, db.runAttempts.find(attemptId)?.runId ?? '', 'read');
      const all = db.artifacts.where({ attemptId }).all();
      const items = all.flatMap((artifact) => {
        const file = db.files.find(artifact.fileId);
        // Left out before paging, so that total and the cursor count only what is shown.
        if (!file || file.status === 'RESERVED') return [];
        const { attemptId: _, objectKey: __, ...shown } = shownArtifact(artifact, file);
        return [{ ...shown, availability: availabilityOf(artifact, file, clock.now()) }];
      });
      // Without a cursor, or with an unknown one, findIndex gives -1 and the page starts at 0.
      // With 45 items the pages hold 20, 20 and 5; at start 40 the sum 60 is not below 45, so no
      // nextCursor is sent.
      const start = items.findIndex((item) => item.id === cursor) + 1;
      const page = items.slice(start, start + pageSize);
      const hasMore = start + pageSize < items.length;
      return { items: page, total: items.length, ...(hasMore && { nextCursor: page.at(-1)?.id }) };
    },
  ),

  get(`${path}/:artifactId`, {}, ({ user, params, db }) => {
    const { artifact, file } = reachableArtifact(db, user, params.artifactId);
    return shownArtifact(artifact, file);
  }),

  get(
    `${path}/:artifactId/download`,
    { query: z.strictObject({ delivery: z.literal('body') }) },
    ({ user, params, db, clock }) => {
      const { artifact, file } = reachableArtifact(db, user, params.artifactId);
      // Details can be read in any state, but the bytes only while the file is confirmed and the
      // artifact has not expired.
      const isOpen = availabilityOf(artifact, file, clock.now()) === 'AVAILABLE';
      if (!isOpen) return refuse(404, 'api.error.notFound');
      return new Plain(contentOf(db, file), { 'content-type': file.contentType });
    },
  ),
];

type Scope = { attemptId: string; projectId: string; fencingToken?: number | undefined };

/** The run that the agent speaks of, as long as the attempt is still its own. */
function runOf(db: Records, agent: Agent, { attemptId, projectId, fencingToken }: Scope): string {
  const attempt = ownAttempt(db, agent, attemptId);
  if (db.mobileRuns.find(attempt.runId)?.projectId !== projectId) refuse(404, 'api.error.notFound');
  // The token is optional in Scope only for the type's sake: a missing one never equals the stored
  // number and ends as a conflict.
  return attempt.fencingToken === fencingToken ? attempt.runId : refuse(409, conflict);
}

function reachableArtifact(db: Records, user: User, id: string) {
  const artifact = db.artifacts.find(id);
  const file = db.files.find(artifact?.fileId);
  // The right to the run is checked before the artifact is handed out, as the artifact itself
  // names no user.
  reachableRun(db, user, db.runAttempts.find(artifact?.attemptId)?.runId ?? '', 'read');
  return artifact && file ? { artifact, file } : refuse(404, 'api.error.notFound');
}

function shownArtifact(
  { id, attemptId, kind, expiresAt, createdAt }: Artifact,
  { key: objectKey, contentType: mimeType, size: fileSizeBytes }: StoredFile,
): ArtifactRecord {
  return { id, attemptId, kind, objectKey, mimeType, fileSizeBytes, expiresAt, createdAt };
}

/** Bytes that nobody has confirmed yet may not be what was announced. */
function availabilityOf({ expiresAt }: Artifact, { status }: StoredFile, now: number) {
  // Expiry goes first, so a confirmed file also stops being AVAILABLE at the very moment of
  // expiresAt.
  if (Date.parse(expiresAt) <= now) return 'EXPIRED';
  return status === 'STORED' ? 'AVAILABLE' : 'UNVERIFIED';
}
