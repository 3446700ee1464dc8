import type {
  PreviewReadRequest,
  PreviewReadResponse,
} from '../../../shared/contracts/discovery/discovery-preview.ts';
import type {
  CancelIntent,
  DiscoveryAnswer,
  DiscoveryExplorationResumeRequest,
  DiscoveryResumeRequest,
  DiscoveryRunRef,
  WaitingResumeRequest,
} from '../../../shared/contracts/discovery/discovery-requests.ts';
import type {
  DiscoverySelection,
  DiscoveryStartIntent,
} from '../../../shared/contracts/discovery/discovery-selection.ts';
import type { DiscoveryState } from '../../../shared/contracts/discovery/discovery-state.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';
import type { LocalIdentity } from '../session/server-origin.ts';

/** What a page sees while nothing is explored, or nothing that concerns it. */
export const idleDiscoveryState: DiscoveryState = {
  phase: 'IDLE',
  projectId: null,
  runId: null,
  outcome: null,
  cleanupConfirmed: false,
  errorCode: null,
  question: null,
};

/** Explores one app at a time with the help of AI, and knows how to go on after a crash. */
export type DiscoveryController = {
  /** Also true while an interrupted run is being recovered or cancelled. */
  isBusy(): boolean;
  getState(): DiscoveryState;
  /** Who owns the run that a crash left behind. */
  getRecoveryOwner(): LocalIdentity | null;
  reconcileRecovery(): Promise<DiscoveryState>;
  start(
    selection: DiscoverySelection,
    intent: DiscoveryStartIntent,
    locale: Language,
  ): Promise<DiscoveryState>;
  resumeWaiting(request: WaitingResumeRequest): Promise<DiscoveryState>;
  resumeExploration(request: DiscoveryExplorationResumeRequest): Promise<DiscoveryState>;
  resumeAssets(request: DiscoveryResumeRequest): Promise<DiscoveryState>;
  cancel(run: DiscoveryRunRef, intent: CancelIntent, locale?: Language): Promise<DiscoveryState>;
  answer(run: DiscoveryRunRef, interactionRef: string, answer: DiscoveryAnswer): Promise<DiscoveryState>;
  /** Gives up what runs and leaves it for recovery. */
  invalidate(): void;
  /** Begins anew when what is kept of the last run can't be read, though the keychain works. */
  renew(): void;
};

/** The latest pictures of a running exploration, in memory only. */
export type DiscoveryPreviewStore = {
  read(identity: LocalIdentity, request: PreviewReadRequest): PreviewReadResponse;
  clear(): void;
};

export type DiscoveryOwnerJournal = {
  /** Removes the journals of runs that are over and cleaned up. */
  retryCleanup(): unknown;
};

/** Speaks to the server about one run, in the signed-in user's name. */
export type CreateDiscoveryUserControl = (
  run: DiscoveryRunRef,
  signal: AbortSignal,
) => {
  readRun(run: DiscoveryRunRef, signal: AbortSignal): Promise<{ isOwner: boolean }>;
  dispose(): void;
};
