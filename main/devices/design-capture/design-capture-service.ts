/*
 * Answers the page's requests to start, watch and stop a capture, with at most one running. Input
 * is checked against its schema first, and a session is found by its id, so requests for an
 * earlier session reach nothing. The capture slot of the device use is taken before a LiveScreen
 * is made and given back through its onEnd. A start waits for a stopped session to leave its
 * device, and a stop may arrive during that wait.
 */
import {
  type DesignCaptureFrameReply,
  DesignCaptureFrameRequest,
  DesignCaptureSessionRef,
  type DesignCaptureSnapshotReply,
  DesignCaptureSnapshotRequest,
  type DesignCaptureStartReply,
  DesignCaptureStartRequest,
} from '../../../shared/contracts/devices/design-capture.ts';
import type { DeviceUse } from '../../core/activity/device-use.ts';
import { LiveScreen, type LiveScreenOptions } from './live-screen.ts';

type DesignCaptureServiceOptions = Omit<LiveScreenOptions, 'onEnd'> & {
  deviceUse: Pick<DeviceUse, 'acquireCapture' | 'releaseCapture'>;
};

/** Shows pages the live screen of one device at a time. */
export class DesignCaptureService {
  readonly #options: DesignCaptureServiceOptions;
  /** The last session is kept after its end, to tell its page why it ended. */
  #session: LiveScreen | undefined;
  /** Given up while it waited for the one before. */
  #givenUpId: string | undefined;

  constructor(options: DesignCaptureServiceOptions) {
    this.#options = options;
  }

  async start(given: DesignCaptureStartRequest): Promise<DesignCaptureStartReply> {
    const { data: request } = DesignCaptureStartRequest.safeParse(given);
    if (!request) return { success: false, code: 'INPUT_INVALID' };
    // A session that was stopped a moment ago may still be leaving its device.
    if (!this.#session?.isActive) await this.#session?.done;
    // While this start waited above, its session did not exist, so a stop could only leave the id
    // behind. Without this check the capture would begin after it had been given up.
    if (this.#givenUpId === request.consentTicket) return { success: false, code: 'ENDED' };
    const { deviceUse, ...options } = this.#options;
    // Several starts may have waited for the same session. Nothing is awaited between this check
    // and storing the new session, so a later one sees what the first has done. An active session
    // is tested first, so that a refusal takes no slot.
    if (this.#session?.isActive || !deviceUse.acquireCapture()) return { success: false, code: 'BUSY' };
    const session = new LiveScreen({ ...options, onEnd: () => deviceUse.releaseCapture() }, request);
    this.#session = session;
    return session.started;
  }

  async readFrame(given: DesignCaptureFrameRequest): Promise<DesignCaptureFrameReply | null> {
    const { data: request } = DesignCaptureFrameRequest.safeParse(given);
    return (request && this.#find(request)?.readFrame(request.after)) ?? null;
  }

  async snapshot(given: DesignCaptureSnapshotRequest): Promise<DesignCaptureSnapshotReply> {
    const { data: request } = DesignCaptureSnapshotRequest.safeParse(given);
    const reply = request && this.#find(request)?.snapshot(request.seq);
    return reply ?? { success: false, code: 'INPUT_INVALID' };
  }

  async stop(given: DesignCaptureSessionRef): Promise<void> {
    const { data: session } = DesignCaptureSessionRef.safeParse(given);
    if (!session) return;
    // Noted before the search, because the session may be one that is still waiting in `start` and
    // cannot be found yet.
    this.#givenUpId = session.sessionId;
    await this.#find(session)?.stop('ENDED');
  }

  async stopAll(): Promise<void> {
    await this.#session?.stop('SESSION_CHANGED');
  }

  #find({ sessionId }: DesignCaptureSessionRef): LiveScreen | undefined {
    return this.#session?.id === sessionId ? this.#session : undefined;
  }
}
