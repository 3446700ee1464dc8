import { requireDesktopConnection } from '../../../core/native-ports/devices/require-desktop-connection.ts';

/** The one capture that keeps a device, until it is closed. */
export class OpenCapture {
  #captureId: string | undefined;
  #closing: Promise<void> | undefined;

  hold(captureId: string): void {
    this.#captureId = captureId;
  }

  /** Waits for a close that is under way already; one that has failed may be tried again. */
  close(): Promise<void> {
    this.#closing ??= this.#leaveDevice().finally(() => {
      this.#closing = undefined;
    });
    return this.#closing;
  }

  async #leaveDevice(): Promise<void> {
    const captureId = this.#captureId;
    if (!captureId) return;
    await requireDesktopConnection().closeInspector(captureId);
    this.#captureId = undefined;
  }
}
