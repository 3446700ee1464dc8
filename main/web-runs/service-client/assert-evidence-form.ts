import { z } from 'zod';
import { DateTime } from '../../../shared/contracts/date-time.ts';
import { ScopeId, Uuid } from '../../../shared/contracts/primitives.ts';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { StorageForm } from '../../core/gateway/object-store.ts';
import { isLoopbackHost } from '../../core/session/server-origin.ts';

type Expected = {
  serverOrigin: string;
  projectId: string;
  runId: string;
  uploadId: string;
  uploadExpiresAt: string;
  checksumSha256: string;
};

const mostFields = 50;
const Policy = z.object({ expiration: z.string() });

/** Makes sure that a picture goes to its own place, and nowhere that could be read by others. */
export function assertEvidenceForm({ url, fields }: StorageForm, expected: Expected): void {
  const { key = '', Policy: policy = '' } = fields;
  const objectKey = evidenceObjectKey(expected);
  const isSafe =
    isSafeAddress(url, expected.serverOrigin) &&
    Object.keys(fields).length <= mostFields &&
    !Object.hasOwn(fields, 'file') &&
    (key === objectKey || key.endsWith(`/${objectKey}`)) &&
    !key.split('/').some((segment) => segment === '.' || segment === '..') &&
    fields['Content-Type'] === 'image/png' &&
    fields['x-amz-checksum-sha256'] === expected.checksumSha256 &&
    expiryOf(policy) <= Date.parse(DateTime.parse(expected.uploadExpiresAt));
  if (!isSafe) throw new LocalWebBoundaryError('OUTPUT_NOT_SAFE');
}

const evidenceObjectKey = ({ projectId, runId, uploadId }: Expected) =>
  `projects/${ScopeId.parse(projectId)}/web-runs/${ScopeId.parse(runId)}/screenshots/${Uuid.parse(uploadId)}.png`;

function isSafeAddress(text: string, serverOrigin: string): boolean {
  const { protocol, hostname, username, password, hash } = new URL(text);
  if (username || password || hash) return false;
  // Only a service on this computer may have its object store there too.
  const isLocal = isLoopbackHost(hostname) && isLoopbackHost(new URL(serverOrigin).hostname);
  return protocol === 'https:' || (protocol === 'http:' && isLocal);
}

/** `NaN`, which is never in time, when the policy names no date. */
function expiryOf(policy: string): number {
  return Date.parse(Policy.parse(JSON.parse(Buffer.from(policy, 'base64').toString())).expiration);
}
