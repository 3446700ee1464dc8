import type { InteractionResolution } from '../../../shared/contracts/discovery/interaction-exchange.ts';
import { runLogged } from '../../core/diagnostics/run-logged.ts';
import type { DecodePicture } from '../../core/picture.ts';
import type { Transport } from '../../devices/webdriver/appium-connection.ts';
import type { DiscoveryActionJournal } from '../journals/action-journal.ts';
import { captureReviewFrame } from '../preview/live-preview.ts';
import { LocalInputHelper } from '../questions/local-input-helper.ts';
import { ensure } from '../run/ensure.ts';
import type { LoopCompletion } from '../run/loop-completion.ts';
import type { PreviewTelemetry } from '../run/preview-sink.ts';
import type { OnWaiting } from '../run/run-hooks.ts';
import { isSameFence } from '../run/run-position.ts';
import type { RuntimeContext } from '../run/runtime-context.ts';
import type { SessionSelection } from '../run/session-records.ts';
import type { SegmentResult } from '../segment/exploration-segment.ts';
import { runExplorationSegment } from '../segment/run-exploration-segment.ts';
import { WaysOut } from '../segment/ways-out.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import { CheckpointLoop } from './checkpoint-loop.ts';
import { returnToApp } from './return-to-app.ts';
import { deriveExplorationSelection, readRuntimeBudget } from './run-budget.ts';

export type ExploreOptions = {
  selection: SessionSelection;
  journal: DiscoveryActionJournal;
  telemetry: PreviewTelemetry;
  decodePicture: DecodePicture;
  onWaiting: OnWaiting;
  submitAnswer: DiscoveryRunControl['submitAnswer'];
  probes: {
    ensureFresh: (signal: AbortSignal) => Promise<string>;
    resume: (resolution: InteractionResolution, signal: AbortSignal) => Promise<void>;
  };
  /** Gives the project the app's icon, if it has none. */
  prepareProjectLogo?: ((signal: AbortSignal) => Promise<void>) | undefined;
  transport?: Transport | undefined;
  storage?: typeof fetch | undefined;
};

/** Explores the app in a session on the device, until the service goes on with what was found. */
export function exploreApp(context: RuntimeContext, options: ExploreOptions): Promise<LoopCompletion> {
  const { selection, telemetry, prepareProjectLogo, transport } = options;
  const { credential, driver, runId, projectId, signal, beforeCommand } = context;
  const { serverUrl, userId } = credential;
  const appId = selection.packageSnapshot;
  const caller = { credential, runId, transport, sendsAgain: true };
  const waysOut = new WaysOut();
  let isLogoPrepared = false;

  const exploreSegment = async (): Promise<SegmentResult> => {
    if (prepareProjectLogo && !isLogoPrepared) {
      isLogoPrepared = true;
      await beforeCommand();
      // A run needs no logo, so it goes on without one.
      await runLogged('SERVER', () => prepareProjectLogo(signal)).catch(() => {});
    }
    await beforeCommand();
    const command = context.command();
    const startedAt = performance.now();
    const budget = await readRuntimeBudget(caller, command, signal);
    ensure(isSameFence(budget, context.fence()), 'VERSION_CONFLICT');
    const segment = deriveExplorationSelection(selection, budget, performance.now() - startedAt);
    const { journal, decodePicture, storage, probes } = options;
    const getFreshProbeId = probes.ensureFresh;
    return runExplorationSegment(segment, context, {
      journal,
      telemetry,
      decodePicture,
      transport,
      storage,
      getFreshProbeId,
      waysOut,
    });
  };

  const loop = new CheckpointLoop({
    context,
    caller,
    locale: selection.locale,
    explore: exploreSegment,
    userInput: new LocalInputHelper({ driver, appId, assertCurrent: beforeCommand, signal }),
    captureWaitingScreen() {
      const owner = { serverUrl, userId, projectId, runId, executionEpoch: context.fence().executionEpoch };
      return captureReviewFrame({ driver, appId, beforeCommand, signal }, telemetry, owner);
    },
    returnToApp: (isScreenBlocked) => returnToApp(context, appId, waysOut, isScreenBlocked),
    onWaiting: options.onWaiting,
    submitAnswer: options.submitAnswer,
    afterAnswer: options.probes.resume,
  });
  return loop.run();
}
