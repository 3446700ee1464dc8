import { randomUUID } from 'node:crypto';
import type { VirtualDeviceSetupState } from '../../../shared/contracts/devices/virtual-device-setup.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { download } from './download.ts';
import { runSetupTool } from './run-setup-tool.ts';
import { SetupFailure } from './setup-failure.ts';
import type { SetupSteps, ToolOptions } from './setup-steps.ts';

const longestLicense = 524_288;

/** One installation, what it tells about itself, and the question that it may have for the user. */
export class SetupRun implements SetupSteps {
  readonly #stop = new AbortController();
  #state: VirtualDeviceSetupState;
  #answer: ((accepted: boolean) => void) | undefined;
  #isActive = true;

  constructor(platform: MobilePlatform) {
    this.#state = {
      phase: 'PREPARING',
      platform,
      progress: null,
      license: null,
      licenseId: null,
      error: null,
    };
  }

  get state(): VirtualDeviceSetupState {
    return this.#state;
  }

  get isActive(): boolean {
    return this.#isActive;
  }

  get signal(): AbortSignal {
    return this.#stop.signal;
  }

  async complete(install: (steps: SetupSteps) => Promise<void>): Promise<void> {
    try {
      await install(this);
      this.enter('DONE');
    } catch (cause) {
      const error = cause instanceof SetupFailure ? cause.code : 'INSTALL_FAILED';
      const phase = this.signal.aborted ? 'CANCELLED' : 'FAILED';
      this.#update({ phase, progress: null, license: null, licenseId: null, error });
    } finally {
      this.#answer = undefined;
      this.#isActive = false;
    }
  }

  cancel(): void {
    this.#stop.abort();
    this.#answer?.(false);
  }

  /** Ignores the answer to a licence that is no longer shown. */
  answer(accepted: boolean, licenseId?: string): void {
    if (licenseId === undefined || licenseId === this.#state.licenseId) this.#answer?.(accepted);
  }

  enter(phase: VirtualDeviceSetupState['phase']): void {
    this.#update({ phase, progress: null });
  }

  async consent(license: string): Promise<void> {
    this.signal.throwIfAborted();
    const { phase } = this.#state;
    const { promise, resolve } = Promise.withResolvers<boolean>();
    // The question goes with the first answer, so that nobody sees or answers the same licence twice.
    this.#answer = (accepted) => {
      this.#answer = undefined;
      this.#update({ phase, license: null, licenseId: null });
      resolve(accepted);
    };
    this.#update({
      phase: 'LICENSE',
      license: license.slice(0, longestLicense),
      licenseId: randomUUID(),
    });
    const accepted = await promise;
    this.signal.throwIfAborted();
    if (!accepted) throw new SetupFailure('LICENSE_DECLINED');
  }

  run(program: string, args: readonly string[], options: ToolOptions = {}): Promise<string> {
    return runSetupTool(program, args, {
      ...options,
      signal: this.signal,
      consent: options.asksForConsent ? (license) => this.consent(license) : undefined,
      onProgress: this.#showProgress,
    });
  }

  download(url: string, size?: number): Promise<Buffer> {
    return download(url, { size, signal: this.signal, onProgress: this.#showProgress });
  }

  readonly #showProgress = (progress: number): void => this.#update({ progress });

  #update(change: Partial<VirtualDeviceSetupState>): void {
    this.#state = { ...this.#state, ...change };
  }
}
