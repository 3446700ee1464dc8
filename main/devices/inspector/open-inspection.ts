/*
 * Guards the work done on a screen while its device is kept. Each piece of work passes through
 * `#run`, which remembers it until it settles, and checks before and after its slow steps that the
 * capture still holds. Closing, the end of the hold and the age of the capture all fire one
 * signal. `waitUntilOver` waits for that signal and then for the remembered work, and its end lets
 * the owner leave the device.
 */
import { once } from 'node:events';
import type { ApiProxyReply } from '../../../shared/contracts/channels/api-proxy.ts';
import type {
  InspectorMappingRequest,
  InspectorSaveRequest,
  InspectorTargetRef,
  ValidatedTarget,
} from '../../../shared/contracts/devices/inspector.ts';
import type { MappingSummary } from '../../../shared/contracts/mobile-runs/scenario-mapping.ts';
import { isDistinct } from '../../../shared/contracts/record-rule.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { InspectorError } from '../hierarchy/inspector-error.ts';
import type { InspectedScreen } from './capture-inspector-screen.ts';

export type SaveScenario = (scenario: unknown) => Promise<ApiProxyReply>;

/** A captured screen that elements are picked on. It closes by itself when the capture is too old to be trusted. */
export class OpenInspection {
  readonly #held: InspectedScreen;
  readonly #closed = new AbortController();
  readonly #signal: AbortSignal;
  readonly #running = new Set<Promise<unknown>>();
  /**
   * Shared by `save` and `registerMapping`, so the two also exclude each other.
   */
  #isSaving = false;

  constructor(held: InspectedScreen) {
    this.#held = held;
    // Cut off at zero: a capture that ran out 5 ms ago gives 0 and not -5.
    const leftMs = Math.max(0, held.capture.expiresAt - Date.now());
    this.#signal = joinSignals(held.signal, this.#closed.signal, timeLimit(leftMs));
  }

  get captureId(): string {
    return this.#held.capture.captureId;
  }

  /**
   * Stops new work but does not wait for what is running; that is left to `waitUntilOver`.
   */
  close(): void {
    this.#held.collector.invalidate();
    this.#closed.abort();
  }

  /** Fulfilled when it is closed and nothing of it uses the device any more. */
  async waitUntilOver(): Promise<void> {
    // An aborted signal does not fire its event again, so waiting for it without this check would
    // go on forever.
    if (!this.#signal.aborted) await once(this.#signal, 'abort');
    // Needed here too, because the signal can fire from age or from the hold without `close` being
    // called.
    this.#held.collector.invalidate();
    // Failures belong to whoever asked for the work, so they are waited for here but do not spoil
    // the leaving.
    await Promise.allSettled(this.#running);
  }

  validate({ captureId, elementId, strategy }: InspectorTargetRef): Promise<ValidatedTarget> {
    return this.#run(async () => {
      this.#assertOpen(captureId);
      const target = await this.#held.collector.validateTarget(captureId, elementId, strategy);
      // The check on the device takes time, in which the capture may have been closed or run out.
      this.#assertOpen(captureId);
      return target;
    });
  }

  /** Saves a scenario whose elements are all still on the screen, as the scenario names them. */
  save(request: InspectorSaveRequest, saveScenario: SaveScenario): Promise<ApiProxyReply> {
    const { projectId, testCaseId, definition, targets } = request;
    return this.#saveAlone(async () => {
      const { app } = this.#held;
      // The scenario writes its platform in small letters and the app list in capitals, so
      // `android` has to become `ANDROID` to match.
      const isOfThisApp =
        projectId === app.projectId &&
        definition.appId === app.appIdentifier &&
        definition.platform.toUpperCase() === app.platform;
      // Two targets for the same step are refused as well.
      if (!isOfThisApp || !isDistinct(targets.map(({ stepId }) => stepId))) {
        throw new InspectorError('STALE_CAPTURE');
      }
      for (const { stepId, ...target } of targets) {
        // Goes through `validate`, which does not ask for the saving flag, so a save does not
        // block itself. The targets are checked one after another, and the first mismatch ends the
        // save. A target whose step does not exist fails the same comparison.
        const { strategy, value } = await this.validate(target);
        const step = definition.steps.find(({ id }) => id === stepId);
        if (step?.selectorStrategy !== strategy || step.selectorValue !== value) {
          throw new InspectorError('STALE_CAPTURE');
        }
      }
      // The last look before the scenario is handed over, as the capture may have ended after the
      // final target was checked.
      this.#assertOpen(this.captureId);
      return saveScenario({ projectId, testCaseId, definition });
    });
  }

  registerMapping({ captureId, baseMappingRef }: InspectorMappingRequest): Promise<MappingSummary> {
    return this.#saveAlone(async () => {
      this.#assertOpen(captureId);
      const { app, collector, persistScenarioMapping } = this.#held;
      if (app.platform === 'IOS') throw new InspectorError('SESSION_REQUIRED');
      const targets = await collector.scenarioTargets(captureId, app.appIdentifier);
      this.#assertOpen(captureId);
      return persistScenarioMapping(targets, baseMappingRef);
    });
  }

  #assertOpen(captureId: string): void {
    // The clock is compared besides the signal, because a timer can fire late. At exactly
    // `expiresAt` the capture is already stale.
    const isInTime = Date.now() < this.#held.capture.expiresAt;
    if (captureId !== this.captureId || this.#signal.aborted || !isInTime) {
      throw new InspectorError('STALE_CAPTURE');
    }
  }

  async #saveAlone<Result>(save: () => Promise<Result>): Promise<Result> {
    this.#assertOpen(this.captureId);
    // Refused and not queued. The flag is set with no `await` in between, so two calls cannot both
    // get past this line.
    if (this.#isSaving) throw new InspectorError('BUSY');
    this.#isSaving = true;
    try {
      return await this.#run(save);
    } finally {
      this.#isSaving = false;
    }
  }

  /** Runs work on the device, which is not left before the work is over. */
  async #run<Result>(work: () => Promise<Result>): Promise<Result> {
    // Started and remembered in one go, so `waitUntilOver` cannot miss work that has begun.
    const running = work();
    this.#running.add(running);
    try {
      return await running;
    } finally {
      this.#running.delete(running);
    }
  }
}
