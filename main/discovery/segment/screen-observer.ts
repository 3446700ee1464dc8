import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import type { ObservationReceipt } from '../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import { inServiceTime } from '../../../shared/contracts/service-time.ts';
import { ensure } from '../run/ensure.ts';
import type { PreviewSink } from '../run/preview-sink.ts';
import { type ExplorationSelection, greatestSequence } from '../run/session-records.ts';
import type { RunCaller } from '../service/post-to-run.ts';
import { postObservation } from './agent-calls.ts';
import type { DeviceObservation, DiscoveryDeviceSession } from './device-session.ts';
import type { SegmentRun } from './segment-run.ts';
import { uploadObservationImage } from './upload-observation-image.ts';

const pauseMs = 1000;

export type ScreenObserverOptions = {
  selection: Pick<ExplorationSelection, 'lastObservationSequence' | 'probeId'>;
  caller: RunCaller;
  device: DiscoveryDeviceSession;
  preview: PreviewSink | undefined;
  signal: AbortSignal;
  getFreshProbeId: (signal: AbortSignal) => Promise<string>;
  storage?: typeof fetch | undefined;
};

/** Looks at the device and tells the service what it shows, numbered through the whole run. */
export class ScreenObserver {
  readonly #run: SegmentRun;
  readonly #options: ScreenObserverOptions;
  #sequence: number;
  #probeId: string;

  constructor(run: SegmentRun, options: ScreenObserverOptions) {
    this.#run = run;
    this.#options = options;
    this.#sequence = options.selection.lastObservationSequence;
    this.#probeId = options.selection.probeId;
  }

  /** Proves that the model can decide on the last observation. */
  get probeId(): string {
    return this.#probeId;
  }

  async observe(): Promise<ObservationReceipt> {
    const { device, preview, signal, getFreshProbeId } = this.#options;
    await this.#run.assertCurrent();
    // Before the screen is captured: proving the model again may take longer than an observation is good for.
    this.#probeId = await getFreshProbeId(signal);
    await this.#run.assertCurrent();
    ensure(this.#sequence < greatestSequence, 'QUOTA_EXCEEDED');
    preview?.stage('CAPTURING');
    const observation = await device.capture();
    try {
      await this.#run.assertCurrent();
      preview?.frame(observation);
      preview?.stage('UPLOADING');
      const receipt = await this.#report(observation);
      this.#sequence += 1;
      return receipt;
    } finally {
      observation.screenshotBase64 = '';
    }
  }

  /** Observes again after a pause, as the screen or the AI was not ready. */
  async observeLater(): Promise<ObservationReceipt> {
    await wait(pauseMs, undefined, { signal: this.#options.signal });
    return this.observe();
  }

  async #report(observation: DeviceObservation): Promise<ObservationReceipt> {
    const { caller, signal, storage } = this.#options;
    const { observationRef, imageChecksum, screenshotBase64, width, height } = observation;
    const request = {
      ...this.#run.command(),
      observationRef,
      idempotencyKey: randomUUID(),
      imageChecksum,
      sizeBytes: Buffer.byteLength(screenshotBase64, 'base64'),
      width,
      height,
    };
    const image = await uploadObservationImage(caller, request, screenshotBase64, signal, storage);
    await this.#run.assertCurrent();
    return this.#run.write((command) => {
      const body = { ...describeObservation(observation), ...command, sequence: this.#sequence + 1, image };
      return postObservation(caller, body, signal);
    });
  }
}

/** What the service is told of a screen; the picture goes its own way. */
function describeObservation({
  screenshotBase64: _screenshot,
  imageChecksum: _checksum,
  width: _width,
  height: _height,
  capturedAt,
  expiresAt,
  ...observation
}: DeviceObservation) {
  return {
    ...observation,
    screenRef: `screen_${observation.fingerprint}`,
    capturedAt: new Date(inServiceTime(capturedAt)).toISOString(),
    expiresAt: new Date(inServiceTime(expiresAt)).toISOString(),
    safeSummary: '',
  };
}
