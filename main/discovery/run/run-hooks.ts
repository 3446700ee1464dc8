import type {
  CancelIntent,
  DiscoveryAnswer,
  DiscoveryRunRef,
} from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryQuestion } from '../../../shared/contracts/discovery/discovery-state.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import type { AgentRegistry } from '../../core/agent/agent-registry.ts';

/** Lends the agent to one execution at a time; a recovery that holds it lends it on to its parts. */
export type AgentLender = Pick<AgentRegistry, 'withExecutionCredential'>;

export type StopRun = (intent: CancelIntent) => Promise<void>;

/** Makes known how the run can be stopped from now on. Returns a function that takes this back. */
export type RegisterStop = (run: DiscoveryRunRef, stop: StopRun) => () => void;

export type AnswerQuestion = (answer: DiscoveryAnswer) => Promise<void>;

/** Shows the user a question of the run, until the returned function is called. */
export type OnWaiting = (
  question: DiscoveryQuestion,
  answer: AnswerQuestion,
  position: DiscoveryRunRef & RunFence,
) => () => void;

/** What a live run tells the one who has started it. */
export type RunHooks = {
  registerStop: RegisterStop;
  onWaiting: OnWaiting;
  /** The run has left the device, and its end waits for the service. */
  onUnanswered(): void;
  /** Exploring is over; designs and test cases are being made. */
  onAssetStage(): void;
};

export type ResumeHooks = RunHooks & {
  /** The run explores again. */
  onRunning(): void;
};
