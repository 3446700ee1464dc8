import type {
  DesignCaptureCode,
  DesignCaptureFrameReply,
  DesignCaptureSnapshotReply,
  DesignCaptureStartReply,
  DesignCaptureStartRequest,
} from '../../../shared/contracts/devices/design-capture.ts';
import { isAgentBusy } from '../../core/agent/agent-executions.ts';
import type { DecodePicture } from '../../core/picture.ts';
import { CapturedFrames } from './captured-frames.ts';
import { DesignCaptureError } from './design-capture-error.ts';
import { type HoldAppOptions, holdApp } from './hold-app.ts';
import { watchScreen } from './watch-screen.ts';

export type LiveScreenOptions = HoldAppOptions & {
  decodePicture: DecodePicture;
  /** Called when the device has been left, before anybody hears of the end. */
  onEnd: () => void;
};

/** A page that has not read for this long is taken to be gone. */
const readerLimitMs = 30_000;

/** One device whose screen a page looks at, from the start to the end of its clean-up. */
export class LiveScreen {
  /** The consent ticket, so that its page can stop it before it has begun. */
  readonly id: string;
  /** Fulfilled when the device has been left. */
  readonly done: Promise<void>;
  /** Fulfilled as soon as the app is open, or will not be. */
  readonly started: Promise<DesignCaptureStartReply>;
  readonly #frames: CapturedFrames;
  readonly #stopped = new AbortController();
  #status: DesignCaptureFrameReply['status'] = 'starting';
  #endedCode: DesignCaptureCode | undefined;
  #lastReadAt = Date.now();

  constructor({ decodePicture, onEnd, ...options }: LiveScreenOptions, request: DesignCaptureStartRequest) {
    this.id = request.consentTicket;
    this.#frames = new CapturedFrames(decodePicture);
    const started = Promise.withResolvers<DesignCaptureStartReply>();
    this.started = started.promise;
    this.done = this.#run(options, request, started.resolve).then((end) => {
      this.#status = 'ended';
      this.#endedCode = end.code;
      this.#frames.clear();
      onEnd();
      started.resolve({
        success: false,
        code: end.code,
        ...(end.cleanupUnconfirmed && { sessionCleanupConfirmed: false }),
      });
    });
  }

  /** False once the session has ended or been asked to end. */
  get isActive(): boolean {
    return this.#status !== 'ended' && !this.#stopped.signal.aborted;
  }

  /** Ends the session with this code, unless something else has ended it before. */
  stop(code: DesignCaptureCode): Promise<void> {
    this.#endedCode ??= code;
    this.#stopped.abort();
    return this.done;
  }

  readFrame(after: number): DesignCaptureFrameReply {
    this.#lastReadAt = Date.now();
    return {
      sessionId: this.id,
      status: this.#status,
      ...(this.#status === 'ended' && this.#endedCode && { endedCode: this.#endedCode }),
      frame: this.#frames.previewAfter(after),
    };
  }

  snapshot(seq: number): DesignCaptureSnapshotReply {
    if (this.#status !== 'live') return { success: false, code: 'ENDED' };
    const frame = this.#frames.find(seq);
    return frame ? { success: true, ...frame } : { success: false, code: 'STALE_FRAME' };
  }

  async #run(
    options: HoldAppOptions,
    request: DesignCaptureStartRequest,
    onLive: (reply: DesignCaptureStartReply) => void,
  ): Promise<Pick<DesignCaptureError, 'code' | 'cleanupUnconfirmed'>> {
    const { projectId, platform, deviceId } = request;
    try {
      await holdApp(options, request, this.#stopped.signal, async (app, signal) => {
        const { appIdentifier, client, renewLease } = app;
        this.#status = 'live';
        this.#lastReadAt = Date.now();
        const session = { sessionId: this.id, projectId, platform, deviceId, appIdentifier };
        onLive({ success: true, session });
        await watchScreen(
          {
            renewLease,
            takeScreenshot: (limit) => client.takeScreenshot({ signal: limit }),
            onFrame: (frame) => this.#frames.add(frame),
            isAbandoned: () => Date.now() - this.#lastReadAt > readerLimitMs,
          },
          signal,
        );
      });
    } catch (error) {
      if (error instanceof DesignCaptureError) return error;
      if (!this.#stopped.signal.aborted) return new DesignCaptureError(this.#codeOf(error));
    }
    return new DesignCaptureError(this.#endedCode ?? 'ENDED');
  }

  #codeOf(error: unknown): DesignCaptureCode {
    if (isAgentBusy(error)) return 'BUSY';
    return this.#status === 'live' ? 'SESSION_CHANGED' : 'START_FAILED';
  }
}
