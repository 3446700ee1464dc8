import type {
  WebCredentialReply,
  WebCredentialRequestScope,
  WebCredentialSaveRequest,
} from '../../../shared/contracts/web-runs/web-credentials.ts';
import type { WebEnvironment } from '../../../shared/contracts/web-runs/web-environment.ts';
import type {
  LocalApprovalRequest,
  WebLocalApprovalReply,
  WebLocalApprovalRevocation,
} from '../../../shared/contracts/web-runs/web-local-approvals.ts';
import type {
  WebRunStartReply,
  WebRunStartRequest,
  WebRunState,
} from '../../../shared/contracts/web-runs/web-run-state.ts';
import type { StopOptions } from './worker-ports.ts';

/** Asks the user whether a web run may reach addresses of the local network. */
export type ConfirmLocalAddresses = (
  requests: LocalApprovalRequest[],
  signal: AbortSignal,
  environment: WebEnvironment,
) => Promise<boolean>;

/** Runs tests in a browser of its own, one run at a time. */
export type WebRunService = {
  /** A run that cannot start may also fail: the page gets the code of a `LocalWebBoundaryError`. */
  start(request: WebRunStartRequest): Promise<WebRunStartReply>;
  stop(options?: StopOptions): Promise<WebRunState>;
  state(): WebRunState | Promise<WebRunState>;
  recover(): Promise<WebRunState>;
  /** Removes all that this computer keeps of runs; fails while something of one may still run. */
  forget(): Promise<void>;
  /** Chooses the project whose run `state` tells about. */
  selectProject(projectId: string | null): void | Promise<void>;
  /** Whether a run, or the cleaning up after one, is outstanding. */
  hasPending(): boolean;
  setConfirmation(confirm: ConfirmLocalAddresses): void;
};

/** Keeps the accounts that web runs sign in with, on this computer alone. */
export type WebCredentialService = {
  register(request: WebCredentialSaveRequest): Promise<WebCredentialReply>;
  list(scope: WebCredentialRequestScope): Promise<WebCredentialReply>;
  remove(scope: WebCredentialRequestScope): Promise<WebCredentialReply>;
  clear(): void | Promise<void>;
};

/** Remembers which local addresses the user lets web runs reach. */
export type LocalApprovalService = {
  list(scope: WebCredentialRequestScope): Promise<WebLocalApprovalReply>;
  revoke(request: WebLocalApprovalRevocation): Promise<WebLocalApprovalReply>;
};
