import { getAndroidSessionPreparation } from './android-session-preparation.ts';
import { AppiumCommandError } from './appium-command-error.ts';
import { AppiumConnection, type Command, type CommandOptions, type Transport } from './appium-connection.ts';
import { assertDeviceBinding, assertSessionDevice, type DeviceBinding } from './device-binding.ts';
import { type IosSessionTarget, signingOf } from './ios-session-target.ts';
import { isRecord } from './is-record.ts';
import { forgetSession, rememberSession } from './known-sessions.ts';
import { RestlessScreen } from './restless-screen.ts';
import {
  assertAppId,
  buildCapabilities,
  checkSessionOptions,
  type SessionOptions,
  type SigningCapabilities,
  signingCapabilities,
} from './session-capabilities.ts';
import { resolveSessionStartTimeout } from './session-start-timeout.ts';

/** Called around each change of the session, so that a journal on disk is never behind the device. */
export type SessionLifecycleHooks = {
  assertAbsent(): void;
  beforeCreate(appId: string): void;
  created(sessionId: string): void;
  /** The creation whose outcome was unknown has left no session. */
  notCreated(): void;
  beforeDelete(sessionId: string): void;
  deleted(sessionId: string): void;
};

export type AppiumSessionOptions = DeviceBinding & {
  /** The automation server's address; it has no path. */
  serverUrl: string;
  lifecycle?: SessionLifecycleHooks;
  transport?: Transport;
  /** Asked before each session on an iOS device. */
  resolveIosTarget?: (signal: AbortSignal) => Promise<IosSessionTarget>;
};

/** `uncertain`: the server was asked for a session and may hold one that nobody can name. */
type SessionState = 'absent' | 'uncertain' | { readonly id: string; isUsable: boolean };

const neverAborted = new AbortController().signal;
/** The commands that read the screen anew, with the path of their session. */
const lookForm = /^(\/session\/[^/]+)\/(?:elements|source)$/;

/** At most one session of the automation server, on one device. */
export class AppiumSession {
  readonly #binding: DeviceBinding;
  readonly #connection: AppiumConnection;
  readonly #lifecycle: SessionLifecycleHooks | undefined;
  readonly #resolveIosTarget: AppiumSessionOptions['resolveIosTarget'];
  readonly #restlessScreen = new RestlessScreen();
  #session: SessionState = 'absent';

  constructor({ serverUrl, platform, deviceId, transport = fetch, ...options }: AppiumSessionOptions) {
    this.#connection = new AppiumConnection(serverUrl, platform, transport);
    this.#binding = { deviceId, platform };
    assertDeviceBinding(this.#binding);
    this.#lifecycle = options.lifecycle;
    this.#resolveIosTarget = options.resolveIosTarget;
  }

  getDeviceBinding(): DeviceBinding {
    return { ...this.#binding };
  }

  request(
    path: string,
    method: Command['method'] = 'GET',
    body?: unknown,
    options: CommandOptions = {},
  ): Promise<unknown> {
    const send = () => this.#connection.send({ path, method, body }, options);
    const session = this.#binding.platform === 'android' && lookForm.exec(path)?.[1];
    if (!session) return send();
    return this.#restlessScreen.look(send, (waitForIdleTimeout) => {
      const body = { settings: { waitForIdleTimeout } };
      return this.#connection.send({ path: `${session}/appium/settings`, method: 'POST', body }, options);
    });
  }

  sessionPath(suffix = '', allowUnverified = false): string {
    if (typeof this.#session === 'string') throw new Error('활성 세션이 없습니다.');
    if (!this.#session.isUsable && !allowUnverified) throw new Error('APPIUM_SESSION_NOT_VERIFIED');
    return `/session/${encodeURIComponent(this.#session.id)}${suffix}`;
  }

  /** Begins a session with the app in front. After a failure `endSession` tells whether the device is free. */
  async startSession(
    appId: string,
    sessionOptions: SessionOptions = {},
    options: CommandOptions = {},
  ): Promise<void> {
    const { platform } = this.#binding;
    const { signal = neverAborted } = options;
    const sessionStartTimeoutMs = resolveSessionStartTimeout(options.sessionStartTimeoutMs, platform);
    signal.throwIfAborted();
    this.#assertAbsent();
    assertAppId(appId);
    const signing = await this.#resolveSigning(signal);
    this.#assertAbsent();
    checkSessionOptions(sessionOptions, platform, signing);
    const finishPreparation =
      platform === 'android'
        ? await getAndroidSessionPreparation()?.before(this.#binding.deviceId, signal)
        : undefined;
    signal.throwIfAborted();
    this.#assertAbsent();

    this.#lifecycle?.beforeCreate(appId);
    signal.throwIfAborted();
    this.#session = 'uncertain';
    const alwaysMatch = buildCapabilities({ ...this.#binding, appId, options: sessionOptions, signing });
    const created = await this.request(
      '/session',
      'POST',
      { capabilities: { alwaysMatch } },
      { ...options, sessionStartTimeoutMs, isRealDevice: Object.keys(signing).length > 0 },
    );
    this.#adopt(created);
    await finishPreparation?.(signal);
  }

  /** For a caller that has proved that a creation with unknown outcome left no session on the server. */
  confirmNotCreated(): void {
    if (this.#session !== 'uncertain') return;
    this.#lifecycle?.notCreated();
    this.#session = 'absent';
  }

  async endSession(options: CommandOptions = {}): Promise<void> {
    const session = this.#session;
    if (session === 'uncertain') {
      throw new Error('Session creation outcome is unknown; device must remain quarantined');
    }
    if (session === 'absent') {
      this.#lifecycle?.assertAbsent();
      return;
    }
    session.isUsable = false;
    this.#lifecycle?.beforeDelete(session.id);
    await this.#delete(options);
    this.#lifecycle?.deleted(session.id);
    forgetSession({ serverUrl: this.#connection.origin, sessionId: session.id });
    this.#session = 'absent';
  }

  /** From now on, the session is in doubt and takes no command but its end. */
  protected distrust(sessionPath: string): void {
    if (typeof this.#session === 'string' || this.sessionPath('', true) !== sessionPath) return;
    this.#session.isUsable = false;
  }

  #assertAbsent(): void {
    if (this.#session !== 'absent') throw new Error('A previous session still requires cleanup');
  }

  async #resolveSigning(signal: AbortSignal): Promise<SigningCapabilities> {
    if (this.#binding.platform !== 'ios' || !this.#resolveIosTarget) return {};
    const target = await this.#resolveIosTarget(signal);
    signal.throwIfAborted();
    return signingCapabilities(signingOf(target));
  }

  /** The journal hears of the session before anything else is checked: one on a wrong device must be ended too. */
  #adopt(created: unknown): void {
    const { sessionId, capabilities } = isRecord(created) ? created : {};
    if (typeof sessionId !== 'string' || sessionId === '' || sessionId.length > 500) {
      throw new Error('Appium session ID is missing');
    }
    const session = { id: sessionId, isUsable: false };
    this.#session = session;
    this.#lifecycle?.created(sessionId);
    assertSessionDevice(capabilities, this.#binding);
    session.isUsable = true;
    rememberSession({ serverUrl: this.#connection.origin, sessionId, ...this.#binding });
  }

  async #delete(options: CommandOptions): Promise<void> {
    try {
      await this.request(this.sessionPath('', true), 'DELETE', undefined, options);
    } catch (error) {
      // If ending a session fails, the server forgets it all the same, and then answers that there is none.
      if (!(error instanceof AppiumCommandError && error.isSessionGone)) throw error;
    }
  }
}
