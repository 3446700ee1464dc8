import { IosSessionStartError } from '../../../shared/contracts/devices/ios-session-start-error.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { isTimeLimit, joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { readBounded } from '../../core/http/read-bounded.ts';
import { AppObstacleError } from './app-obstacle-error.ts';
import { AppiumCommandError } from './appium-command-error.ts';
import { classifyIosSessionFailure, tellsOfMissingApp } from './classify-ios-session-failure.ts';
import { isRecord } from './is-record.ts';
import { resolveSessionStartTimeout } from './session-start-timeout.ts';

const commandLimitMs = 10_000;
const largestIosReply = 1_048_576;

/** Makes one HTTP exchange, as `fetch` does. */
export type Transport = (url: string, init: RequestInit) => Promise<Response>;

export type CommandOptions = {
  signal?: AbortSignal;
  /** Counts for the command that begins a session; all others have a short limit of their own. */
  sessionStartTimeoutMs?: number;
  /** Counts for the same command on iOS, as a simulator takes helper apps without a signature. */
  isRealDevice?: boolean;
};

export type Command = { method: 'GET' | 'POST' | 'DELETE'; path: string; body?: unknown };

/** Sends commands to one automation server, each within its time. */
export class AppiumConnection {
  readonly origin: string;
  readonly #platform: MobilePlatform;
  readonly #transport: Transport;

  constructor(serverUrl: string, platform: MobilePlatform, transport: Transport) {
    this.origin = originOf(serverUrl);
    this.#platform = platform;
    this.#transport = transport;
  }

  async send(command: Command, options: CommandOptions): Promise<unknown> {
    options.signal?.throwIfAborted();
    const startsSession = command.method === 'POST' && command.path === '/session';
    const limitMs = startsSession
      ? resolveSessionStartTimeout(options.sessionStartTimeoutMs, this.#platform)
      : commandLimitMs;
    const signal = joinSignals(options.signal, timeLimit(limitMs));
    const startsIosSession = startsSession && this.#platform === 'ios';

    let answer: Answer;
    try {
      answer = await this.#exchange(command, signal, startsIosSession ? readIosReply : readReply);
    } catch (cause) {
      if (!startsIosSession || options.signal?.aborted) throw cause;
      const code = isTimeLimit(signal.reason) ? 'IOS_SESSION_START_TIMEOUT' : 'IOS_SESSION_FAILURE_UNKNOWN';
      throw new IosSessionStartError(code, false, { cause });
    }

    const { response, reply } = answer;
    const refusal = isRecord(reply.value) ? reply.value : {};
    // A server may report a failure also under a status of success.
    if (response.ok && !('error' in refusal)) return reply.value;
    if (!startsIosSession) throw new AppiumCommandError(response.status, refusal.error);
    const told = 'message' in refusal ? refusal.message : reply.error;
    if (tellsOfMissingApp(told)) throw new AppObstacleError('APP_NOT_INSTALLED');
    throw new IosSessionStartError(classifyIosSessionFailure(told, options.isRealDevice === true));
  }

  async #exchange(
    { method, path, body }: Command,
    signal: AbortSignal,
    read: (response: Response) => Promise<unknown>,
  ): Promise<Answer> {
    const response = await this.#transport(this.origin + path, {
      method,
      headers: { 'Content-Type': 'application/json' },
      body: body === undefined ? undefined : JSON.stringify(body),
      redirect: 'error',
      signal,
    });
    const reply = await read(response);
    if (!isRecord(reply)) throw new Error('INVALID_APPIUM_REPLY');
    return { response, reply };
  }
}

type Answer = { response: Response; reply: Record<string, unknown> };

function originOf(serverUrl: string): string {
  const url = URL.parse(serverUrl);
  if (!url || !/^https?:$/.test(url.protocol) || url.href !== `${url.origin}/`) {
    throw new Error('INVALID_APPIUM_URL');
  }
  return url.origin;
}

const readReply = (response: Response): Promise<unknown> => response.json();

/** Reads a bounded reply, as it may hold the log of a whole build. */
async function readIosReply({ body }: Response): Promise<unknown> {
  const invalid = () => new Error('INVALID_IOS_SESSION_REPLY');
  if (!body) throw invalid();
  return JSON.parse((await readBounded(body, largestIosReply, invalid)).toString());
}
