import type { z } from 'zod';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  PreviewReadRequest,
  PreviewReadResponse,
} from '../../../shared/contracts/discovery/discovery-preview.ts';
import {
  DiscoveryAnswerRequest,
  DiscoveryCancelRequest,
  DiscoveryExplorationResumeRequest,
  DiscoveryProjectQuery,
  DiscoveryResumeRequest,
  type DiscoveryRunRef,
  DiscoveryStartRequest,
  isSameRun,
  WaitingResumeRequest,
} from '../../../shared/contracts/discovery/discovery-requests.ts';
import {
  type DiscoveryState,
  DiscoveryStateReply,
  idleDiscoveryState,
} from '../../../shared/contracts/discovery/discovery-state.ts';
import { readCurrentAccount, readRecentAccount } from '../../core/agent/current-account.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { DiagnosticError } from '../../core/diagnostics/diagnostic-error.ts';
import { isUnanswered } from '../../core/http/send-again.ts';
import { isSameAccount, type LocalIdentity, sameIdentity } from '../../core/session/local-identity.ts';
import type { DiscoveryController } from '../../discovery/controller/discovery-controller.ts';
import type { DiscoveryPreviewStore } from '../../discovery/preview/preview-store.ts';
import { isServiceFault } from '../../discovery/run/passing-refusal.ts';
import { describeDiscoveryFailure } from './describe-discovery-failure.ts';
import type { DesktopServices } from './desktop-services.ts';

type DiscoveryOperation =
  'start' | 'resumeAssets' | 'resumeExploration' | 'resumeWaiting' | 'read' | 'cancel' | 'answer';

type DiscoveryIpcGuardOptions = {
  /** Not during a login or a quit. */
  available: () => boolean;
  auth: Pick<DesktopAuth, 'getRecentSession' | 'getSession' | 'getServerUrl' | 'getLocalIdentity'>;
  /** Asks the server whether the signed-in user owns the run, and fails if he does not. */
  authorizeRun: (target: DiscoveryRunRef) => Promise<void>;
  /** Finds the name of a device that an interrupted run has used. */
  describeDevice: (deviceKey: string) => Promise<string | undefined>;
  discoveryController: DiscoveryController;
  discoveryPreviewStore: Pick<DiscoveryPreviewStore, 'read'>;
  desktopServices: Pick<DesktopServices, 'invalidateDiscovery'>;
};

/** How long a page waits for the server to hear of what this computer knows itself. */
const answerMs = 3000;

/**
 * Stands between the pages and the exploration: a user sees and steers only the runs that are his, also when
 * another one signs in while a run goes on.
 */
export class DiscoveryIpcGuard {
  readonly #options: DiscoveryIpcGuardOptions;
  /** Who has started the current run, or owns the one that a crash left behind. */
  #owner: LocalIdentity | null = null;
  #startedInSession = false;

  constructor(options: DiscoveryIpcGuardOptions) {
    this.#options = options;
  }

  resetSession(): void {
    this.#owner = null;
    this.#startedInSession = false;
  }

  /** Never fails: every refusal is a reply. */
  async handle(operation: DiscoveryOperation, payload: unknown): Promise<DiscoveryStateReply> {
    try {
      return DiscoveryStateReply.parse({ success: true, state: await this.#perform(operation, payload) });
    } catch (error) {
      const isOwner = error instanceof DiagnosticError && (await this.#isOwnerPresent());
      return { success: false, error: describeDiscoveryFailure(error, isOwner) };
    }
  }

  /** Answers the latest picture of a run, to its owner alone. */
  async handlePreview(payload: unknown): Promise<PreviewReadResponse> {
    const { discoveryController, discoveryPreviewStore } = this.#options;
    try {
      const request = parseInput(PreviewReadRequest, payload);
      const confirmed = await this.#confirmedIdentity();
      const identity = confirmed ?? this.#localIdentity();
      const isOwner =
        isSameAccount(this.#owner, identity) ||
        sameIdentity(discoveryController.getRecoveryOwner(), identity);
      if (!isOwner) throw new DiscoveryContractError('FORBIDDEN');
      this.#assertCurrentRun(request);
      const { projectId, runId } = request;
      if (confirmed) await this.#authorizeReading({ projectId, runId });
      await this.#assertStill(identity);
      // Another run may have begun while the server answered.
      this.#assertCurrentRun(request);
      const preview = PreviewReadResponse.parse(discoveryPreviewStore.read(identity, request));
      if (preview.success && !isSameRun(preview, request))
        throw new DiscoveryContractError('PROTOCOL_UNSUPPORTED');
      return preview;
    } catch (error) {
      return { success: false, error: { code: describeDiscoveryFailure(error, false).code } };
    }
  }

  #perform(operation: DiscoveryOperation, payload: unknown): Promise<DiscoveryState> {
    const { discoveryController } = this.#options;
    switch (operation) {
      case 'start':
        return this.#start(parseInput(DiscoveryStartRequest, payload));
      case 'read':
        return this.#read(parseInput(DiscoveryProjectQuery, payload).projectId);
      case 'cancel':
        return this.#cancel(parseInput(DiscoveryCancelRequest, payload));
      case 'answer': {
        const { interactionRef, answer, ...target } = parseInput(DiscoveryAnswerRequest, payload);
        return this.#steer(target, () => discoveryController.answer(target, interactionRef, answer));
      }
      case 'resumeWaiting': {
        const request = parseInput(WaitingResumeRequest, payload);
        return this.#steer(request, () => discoveryController.resumeWaiting(request));
      }
      case 'resumeExploration': {
        const request = parseInput(DiscoveryExplorationResumeRequest, payload);
        return this.#steer(request, () => discoveryController.resumeExploration(request));
      }
      case 'resumeAssets': {
        const request = parseInput(DiscoveryResumeRequest, payload);
        return this.#steer(request, () => discoveryController.resumeAssets(request));
      }
    }
  }

  async #start({ selection, intent, locale }: DiscoveryStartRequest): Promise<DiscoveryState> {
    const { desktopServices, discoveryController } = this.#options;
    const identity = await this.#identity();
    if (discoveryController.isBusy()) throw new DiscoveryContractError('DEVICE_BUSY');
    this.#owner = identity;
    this.#startedInSession = true;
    const state = await discoveryController.start(selection, intent, locale);
    try {
      await this.#assertStill(identity);
    } catch (error) {
      // The run has started for a session that is over.
      if (isSameAccount(this.#owner, identity)) desktopServices.invalidateDiscovery();
      throw error;
    }
    return state;
  }

  /** Changes a run of the signed-in user. */
  async #steer(target: DiscoveryRunRef, act: () => Promise<DiscoveryState>): Promise<DiscoveryState> {
    const identity = await this.#identity();
    this.#adoptRecoveryOwner();
    if (!isSameAccount(this.#owner, identity)) throw new DiscoveryContractError('FORBIDDEN');
    this.#assertCurrentRun(target);
    await this.#options.authorizeRun({ projectId: target.projectId, runId: target.runId });
    const state = await act();
    await this.#assertStill(identity);
    return state;
  }

  /** Asks the server nothing beforehand: what runs on a device can be stopped without it. */
  async #cancel({ projectId, runId, intent, locale }: DiscoveryCancelRequest): Promise<DiscoveryState> {
    const identity = this.#localIdentity();
    this.#adoptRecoveryOwner();
    if (!sameIdentity(this.#owner, identity)) throw new DiscoveryContractError('FORBIDDEN');
    this.#assertCurrentRun({ projectId, runId });
    const state = await this.#options.discoveryController.cancel({ projectId, runId }, intent, locale);
    if (!isSameAccount(this.#localIdentity(), identity)) throw new DiscoveryContractError('SESSION_EXPIRED');
    return state;
  }

  /** Shows a project its own run; of another one it tells its owner which, and others only that the devices are taken. */
  async #read(projectId: string): Promise<DiscoveryState> {
    const { discoveryController } = this.#options;
    const confirmed = await this.#confirmedIdentity();
    const identity = confirmed ?? this.#localIdentity();
    const state = discoveryController.getState();
    const isOver =
      state.phase === 'RECOVERY_REQUIRED' || (state.phase === 'FINISHED' && !this.#startedInSession);
    if (isOver && !discoveryController.isBusy()) {
      await this.#assertStill(identity);
      const isOwnFailure = this.#startedInSession && isSameAccount(this.#owner, identity);
      return { ...idleDiscoveryState, errorCode: isOwnFailure ? state.errorCode : null };
    }
    this.#adoptRecoveryOwner();
    const view = await this.#withDeviceLabel(
      await this.#viewFor(projectId, identity, state, confirmed !== null),
    );
    await this.#assertStill(identity);
    return view;
  }

  async #viewFor(
    projectId: string,
    identity: LocalIdentity,
    first: DiscoveryState,
    isServerAnswering: boolean,
  ): Promise<DiscoveryState> {
    const { discoveryController } = this.#options;
    const isOwner = sameIdentity(this.#owner, identity);
    let state = first;
    if (
      isServerAnswering &&
      isOwner &&
      (state.projectId === projectId || state.phase === 'RECOVERY_REQUIRED')
    ) {
      const run = runOf(state);
      if (run) await this.#authorizeReading(run);
      if (run && state.phase === 'RECOVERY_REQUIRED' && isSameAccount(this.#owner, identity)) {
        state = await discoveryController.reconcileRecovery();
      }
    }
    if (isOwner && state.projectId === projectId) return state;
    if (!discoveryController.isBusy()) return idleDiscoveryState;

    const busy: DiscoveryState = {
      ...idleDiscoveryState,
      phase: 'RECOVERY_REQUIRED',
      errorCode: 'DEVICE_BUSY',
      ...(isOwner && state.projectId !== null && { exploredElsewhere: state.projectId }),
    };
    const recoveryTarget = isOwner && state.phase === 'RECOVERY_REQUIRED' ? runOf(state) : undefined;
    return recoveryTarget ? { ...busy, recoveryTarget, previousConnection: state.previousConnection } : busy;
  }

  /** A refusal hides the run; a server that says nothing or has failed does not. */
  async #authorizeReading(run: DiscoveryRunRef): Promise<void> {
    try {
      await raceAbort(timeLimit(answerMs), () => this.#options.authorizeRun(run));
    } catch (error) {
      if (!isUnanswered(error) && !isServiceFault(error)) throw error;
    }
  }

  async #withDeviceLabel(state: DiscoveryState): Promise<DiscoveryState> {
    const connection = state.previousConnection;
    if (!connection) return state;
    const deviceLabel = await this.#options
      .describeDevice(connection.deviceKeySnapshot)
      .catch(() => undefined);
    return deviceLabel ? { ...state, previousConnection: { ...connection, deviceLabel } } : state;
  }

  #adoptRecoveryOwner(): void {
    this.#owner ??= this.#options.discoveryController.getRecoveryOwner();
  }

  #assertCurrentRun(target: DiscoveryRunRef): void {
    const run = runOf(this.#options.discoveryController.getState());
    if (!run || !isSameRun(run, target)) throw new DiscoveryContractError('FORBIDDEN');
  }

  /** Who is signed in at this moment, as the server confirms it. */
  async #identity(
    read: (auth: DiscoveryIpcGuardOptions['auth']) => Promise<LocalIdentity | null> = readCurrentAccount,
  ): Promise<LocalIdentity> {
    const { available, auth } = this.#options;
    const identity = available() ? await read(auth) : null;
    if (!identity || !available()) throw new DiscoveryContractError('SESSION_EXPIRED');
    return identity;
  }

  /**
   * As `#identity`, for what pages read again and again: an answer of the last minute will do. `null` while the server
   * gives none.
   */
  async #confirmedIdentity(): Promise<LocalIdentity | null> {
    try {
      return await raceAbort(timeLimit(answerMs), () => this.#identity(readRecentAccount));
    } catch (error) {
      if (error instanceof DiscoveryContractError) throw error;
      return null;
    }
  }

  /** Who is signed in as far as this computer knows, which is enough to see and to stop what runs on it. */
  #localIdentity(): LocalIdentity {
    const { available, auth } = this.#options;
    const identity = available() ? auth.getLocalIdentity() : null;
    if (!identity) throw new DiscoveryContractError('SESSION_EXPIRED');
    return identity;
  }

  async #assertStill(identity: LocalIdentity): Promise<void> {
    const current = (await this.#confirmedIdentity()) ?? this.#localIdentity();
    if (!isSameAccount(current, identity)) throw new DiscoveryContractError('SESSION_EXPIRED');
  }

  /** Whether the owner of the current run is the one who asks; only he is told what failed. */
  async #isOwnerPresent(): Promise<boolean> {
    const identity = await this.#confirmedIdentity().catch(() => null);
    return identity !== null && isSameAccount(this.#owner, identity);
  }
}

function runOf({ projectId, runId }: DiscoveryState): DiscoveryRunRef | undefined {
  return projectId !== null && runId !== null ? { projectId, runId } : undefined;
}

function parseInput<Schema extends z.ZodType>(schema: Schema, payload: unknown): z.infer<Schema> {
  const input = schema.safeParse(payload);
  if (!input.success) throw new DiscoveryContractError('INPUT_INVALID');
  return input.data;
}
