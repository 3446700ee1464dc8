import type { DiscoveryRunRef } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { RuntimeBudgetRequest } from '../../../shared/contracts/discovery/discovery-runtime.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import type { WebDriverClient } from '../../devices/webdriver/webdriver-client.ts';

/** The position of the run and the lease under which the agent writes there. */
export type CommandFence = RuntimeBudgetRequest;

/** The stage in which a command is allowed: while the run explores, or before that, for what the user has typed. */
export type CommandStage = 'EXPLORING' | 'PREPARING';

/** The lease of a run, as the code that explores under it sees it. */
export type RunLease = {
  /** Fires when the lease ends, for whatever reason. */
  readonly signal: AbortSignal;
  /** Called before each command on the device: renews the lease and fails unless the run is in this stage. */
  beforeCommand(expected?: CommandStage): Promise<void>;
  assertCurrent(): void;
  /** Fails unless the lease is held. That is enough to look at the device, even while a write moves the run. */
  assertHeld(): void;
  /** Fails unless the run stands before its next segment. */
  assertPreparing(): void;
  command(): CommandFence;
  /** Runs a write that moves the run, after which the lease goes on at the new position. */
  transition(step: () => Promise<void>): Promise<void>;
  /** As `transition`. `retire` means that the run has left the agent's hands, so the lease ends without being lost. */
  controlTransition(step: () => Promise<'renew' | 'retire'>): Promise<void>;
};

/** What a session gives to those who explore in it. */
export type RuntimeContext = DiscoveryRunRef & {
  /** Fires when the run is stopped or its lease ends. */
  signal: AbortSignal;
  /** As `signal`, but outlasts a lease that ended because the run has left the agent's hands. */
  lifetimeSignal: AbortSignal;
  lease: RunLease;
  credential: ExecutionCredential;
  driver: WebDriverClient;
  fence(): RunFence;
  adoptFence(fence: RunFence): void;
  command(): CommandFence;
  beforeCommand(expected?: CommandStage): Promise<void>;
  /** Runs a write that moves the run; its fence becomes the current one. */
  transition(step: () => Promise<RunFence>): Promise<void>;
  /** Ends the session on the device while the user is asked, and begins it again without starting the app. */
  suspendNative(): Promise<void>;
  resumeNative(): Promise<void>;
  /** Begins the session on the device anew, and the app with it. */
  restartApp(): Promise<void>;
};
