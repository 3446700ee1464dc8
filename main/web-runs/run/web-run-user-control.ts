import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import type { BoundUserApi } from '../../core/session/bound-user-api.ts';
import type { WebRunServerClient } from '../service-client/web-run-server-client.ts';

/** Speaks to the service about one project's runs, for the signed-in user and this computer's agent. */
export type WebRunUserControl = BoundUserApi<
  WebRunServerClient & { recoveryIdentity: { sessionBinding: string } }
>;

/** Who calls the service, and what proves it. The run's own token exists only once the run is about to be claimed. */
type RunCaller = {
  projectId: string;
  credential: ExecutionCredential;
  targetProof: string;
  executionToken: () => string | undefined;
};

export type BindUser = (caller: RunCaller, signal: AbortSignal) => WebRunUserControl;

/** Runs the task as the one execution of this computer. With `signal` nobody waits any more for it to begin. */
export type WithAgent = <Result>(
  task: (credential: ExecutionCredential, signal: AbortSignal) => Promise<Result>,
  signal: AbortSignal,
) => Promise<Result>;
