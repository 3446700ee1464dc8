import { isDeepStrictEqual } from 'node:util';
import {
  type DiscoveryPreview,
  PreviewFrame,
  PreviewReadRequest,
  type PreviewReadResponse,
  PreviewStage,
} from '../../../shared/contracts/discovery/discovery-preview.ts';
import type { DecodePicture } from '../../core/picture.ts';
import { isSameAccount, type LocalIdentity } from '../../core/session/local-identity.ts';
import type { PreviewCapture, PreviewOwner, PreviewSink, PreviewTelemetry } from '../run/preview-sink.ts';
import { projectPreviewFrame } from './project-preview-frame.ts';

type Shown = { owner: PreviewOwner; preview: DiscoveryPreview; stopWatching: () => void };

/** Holds the latest pictures of one run, in memory only, for the page of its owner. */
export class DiscoveryPreviewStore implements PreviewTelemetry {
  readonly #decodePicture: DecodePicture;
  /** Never begins anew, so that no page takes one run's picture for another's. */
  #revision = 0;
  #shown: Shown | undefined;

  constructor(decodePicture: DecodePicture) {
    this.#decodePicture = decodePicture;
  }

  clear(): void {
    this.#shown?.stopWatching();
    this.#shown = undefined;
  }

  open(owner: PreviewOwner, signal: AbortSignal): PreviewSink {
    signal.throwIfAborted();
    this.clear();
    const preview: DiscoveryPreview = {
      revision: this.#nextRevision(),
      executionEpoch: owner.executionEpoch,
      stage: null,
      active: true,
      unavailable: false,
      frame: null,
    };
    const onAbort = () => close();
    const stopWatching = () => signal.removeEventListener('abort', onAbort);
    const shown: Shown = { owner: { ...owner }, preview, stopWatching };
    this.#shown = shown;
    signal.addEventListener('abort', onAbort, { once: true });

    const isOpen = () => this.#shown === shown && preview.active && !signal.aborted;
    /** Late writes of a run that was replaced, closed or stopped do nothing. */
    const write = (change: () => void) => {
      if (!isOpen()) return;
      change();
      preview.revision = this.#nextRevision();
    };
    let isShown = Promise.resolve();
    /** Pictures are shown in the order in which they came, even if a later one is made small sooner. */
    const show = (capture: PreviewCapture | null, change: (frame: PreviewFrame | null) => void) => {
      if (!isOpen()) return;
      const made = capture && this.#project(capture);
      isShown = isShown.then(async () => {
        const frame = await made;
        write(() => change(frame));
      });
    };
    const close = (clearFrames = false) => {
      stopWatching();
      if (this.#shown !== shown || (!preview.active && !clearFrames)) return;
      if (clearFrames) {
        Object.assign(preview, { frame: null, liveFrame: null, liveUnavailable: false, unavailable: false });
      }
      preview.active = false;
      preview.revision = this.#nextRevision();
    };
    return {
      shown: preview,
      close,
      stage: (stage) =>
        write(() => {
          preview.stage = PreviewStage.parse(stage);
        }),
      frame: (capture) =>
        show(capture, (frame) => {
          Object.assign(preview, { frame, unavailable: frame === null });
        }),
      liveFrame: (capture) =>
        show(capture, (frame) => {
          if (frame) preview.liveFrame = frame;
          preview.liveUnavailable = !frame;
        }),
    };
  }

  read(identity: LocalIdentity, given: PreviewReadRequest): PreviewReadResponse {
    const { projectId, runId, afterRevision } = PreviewReadRequest.parse(given);
    const run = { projectId, runId };
    const shown = this.#shown;
    const isOwn =
      shown !== undefined &&
      isSameAccount(shown.owner, identity) &&
      isDeepStrictEqual({ projectId: shown.owner.projectId, runId: shown.owner.runId }, run);
    if (!isOwn) return { success: true, ...run, unchanged: false, preview: null };
    if (shown.preview.revision === afterRevision) {
      return { success: true, ...run, unchanged: true, preview: null };
    }
    return { success: true, ...run, unchanged: false, preview: structuredClone(shown.preview) };
  }

  #nextRevision(): number {
    this.#revision += 1;
    return this.#revision;
  }

  async #project(capture: PreviewCapture): Promise<PreviewFrame | null> {
    try {
      return PreviewFrame.parse(await projectPreviewFrame(capture, this.#decodePicture));
    } catch {
      return null;
    }
  }
}
