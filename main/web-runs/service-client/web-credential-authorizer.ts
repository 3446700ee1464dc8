/*
 * Decides whether the bound user may manage credentials for one environment of a record, and hands
 * back that environment as the service describes it. `authorize` asks the project guard first,
 * then reads the record's execution setup and holds it against the scope. The outcome is told by
 * the kind of `WebCredentialError`: denied by the project, invalid for this request, or failed
 * because no usable answer came.
 */
import { z } from 'zod';
import {
  WebCredentialError,
  type WebCredentialRequestScope,
} from '../../../shared/contracts/web-runs/web-credentials.ts';
import type { WebEnvironment } from '../../../shared/contracts/web-runs/web-environment.ts';
import { WebExecutionSetup } from '../../../shared/contracts/web-runs/web-execution-setup.ts';
import { readBounded } from '../../core/http/read-bounded.ts';
import type { AccessGrant } from '../../core/session/access/access-grant.ts';
import {
  createProjectSecretGuard,
  DesktopSecretsError,
} from '../../core/session/access/project-secret-guard.ts';
import type { BoundUserContext } from '../../core/session/bound-user-api.ts';
import { MAX_REPLY_BYTES } from './read-no-store-envelope.ts';
import { unlessRevoked } from './unless-revoked.ts';

const SetupReply = z.object({ code: z.literal(200), data: WebExecutionSetup });

const failed = () => new WebCredentialError('webCredentials.failed');
const invalid = () => new WebCredentialError('webCredentials.invalid');

/** Lets a user manage what this computer keeps for an environment, if he may edit the project and run its tests. */
export function createWebCredentialAuthorizer(
  scope: WebCredentialRequestScope,
  context: BoundUserContext,
): AccessGrant<WebEnvironment> {
  const { assertIdentity } = context;
  const project = createProjectSecretGuard(scope, context);
  return {
    assertCurrent: assertIdentity,
    async authorize() {
      assertIdentity();
      await project.authorize().catch(failAsCredential);
      const { recordId, canExecute, environments } = await readSetup(scope, context);
      // A setup for another record is a broken reply, so it counts as failed. A changed version or
      // a missing right to execute is a proper answer about this request, so it counts as invalid.
      if (recordId !== scope.recordId) throw failed();
      const environment = environments.find(
        ({ id, version }) => id === scope.environmentId && version === scope.expectedEnvironmentVersion,
      );
      if (!canExecute || !environment) throw invalid();
      // The awaits above leave time for the session to change, so the identity must still hold
      // when the environment is handed out.
      assertIdentity();
      return environment;
    },
  };
}

/**
 * Of the guard's errors only `desktopSecrets.accessDenied` keeps its meaning; a network error, for
 * instance, becomes `webCredentials.failed`.
 */
function failAsCredential(error: unknown): never {
  const isDenied = error instanceof DesktopSecretsError && error.messageKey === 'desktopSecrets.accessDenied';
  throw isDenied ? new WebCredentialError('webCredentials.accessDenied') : failed();
}

async function readSetup(
  { projectId, recordId, environmentId }: WebCredentialRequestScope,
  { signal, assertIdentity, exchange }: BoundUserContext,
): Promise<WebExecutionSetup> {
  const query = new URLSearchParams({ recordId, environmentId });
  const path = `/api/projects/${encodeURIComponent(projectId)}/web-execution-setup?${query}`;
  const { status, redirected, headers, body } = await exchange(path, 'GET', undefined, signal);
  // Without `no-store` the reply could come from a cache and show a right that has since been
  // withdrawn.
  const isFresh = headers.get('cache-control')?.toLowerCase().includes('no-store');
  if (status !== 200 || redirected || !isFresh || !body) {
    // An unread body would keep its connection occupied, so it is cancelled before the error is
    // thrown.
    await body?.cancel();
    throw status === 403 || status === 404 ? invalid() : failed();
  }
  const bytes = await unlessRevoked(signal, () => readBounded(body, MAX_REPLY_BYTES, failed));
  assertIdentity();
  // On a wrong shape `safeParse` leaves `data` undefined, so the caller gets the credential error
  // rather than one of zod's.
  const { data: reply } = SetupReply.safeParse(JSON.parse(bytes.toString()));
  if (!reply) throw failed();
  return reply.data;
}
