import { z } from 'zod';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { diagnosticFetch } from '../../core/diagnostics/diagnostic-fetch.ts';
import { readBounded } from '../../core/http/read-bounded.ts';
import type { Transport } from '../../devices/webdriver/appium-connection.ts';
import type { NativeSessionJournal, NativeSessionRecord } from '../journals/native-session-journal.ts';
import { ensure, isSameRecord, parseOrFail, withCodes } from '../run/ensure.ts';

const requestLimitMs = 5000;
const authorityLimitMs = 15_000;
const largestReply = 65_536;

type NativeCleanupOptions = {
  journal: NativeSessionJournal;
  /** Fails unless the run may be cleaned up at this moment. */
  authorize: (signal: AbortSignal) => Promise<void>;
  /** Fails unless the user allows it. */
  confirm: () => Promise<void>;
  signal: AbortSignal;
  transport?: Transport | undefined;
};

/**
 * Ends the session that a run has left on a device, after proving that it is the run's own. Returns the attempt that
 * had begun it. Fails if nobody knows whether there is a session.
 */
export function cleanupNativeSession(options: NativeCleanupOptions): Promise<string> {
  const { journal, signal, confirm } = options;
  return withCodes('ACTION_UNKNOWN', async () => {
    signal.throwIfAborted();
    const record = journal.read();
    const isKnown = record !== null && record.phase !== 'CREATING';
    ensure(isKnown, 'ACTION_UNKNOWN');
    const authorize = async (expected: NativeSessionRecord) => {
      await options.authorize(joinSignals(signal, timeLimit(authorityLimitMs)));
      signal.throwIfAborted();
      ensure(isSameRecord(journal.read(), expected), 'VERSION_CONFLICT');
    };
    await authorize(record);
    const { attemptRef, sessionId } = record;
    if (record.phase === 'ABSENT') return attemptRef;
    ensure(sessionId !== null, 'ACTION_UNKNOWN');

    await confirm();
    await authorize(record);
    const server = new LeftSession(record.binding, sessionId, signal, options.transport);
    const isGone = await server.isGone();
    await authorize(record);
    journal.lifecycle.beforeDelete(sessionId);
    const deleting = journal.read();
    ensure(deleting !== null, 'STORAGE_FAILED');
    if (!isGone) {
      await server.delete();
      ensure(await server.isGone(), 'ACTION_UNKNOWN');
    }
    await authorize(deleting);
    journal.lifecycle.deleted(sessionId);
    return attemptRef;
  });
}

const Reply = z.looseObject({ value: z.unknown() });
const Gone = z.object({ error: z.literal('invalid session id') });
const Capabilities = z.record(z.string(), z.unknown());
const Wrapped = z.object({ capabilities: Capabilities });

/** A session that the automation server may still hold. */
class LeftSession {
  readonly #binding: NativeSessionRecord['binding'];
  readonly #path: string;
  readonly #signal: AbortSignal;
  readonly #transport: Transport;

  constructor(
    binding: NativeSessionRecord['binding'],
    sessionId: string,
    signal: AbortSignal,
    transport: Transport = diagnosticFetch,
  ) {
    this.#binding = binding;
    this.#path = `${binding.appiumUrl}/session/${encodeURIComponent(sessionId)}`;
    this.#signal = signal;
    this.#transport = transport;
  }

  /** Fails for a session that is there but is not the run's. */
  async isGone(): Promise<boolean> {
    const { status, value } = await this.#ask('GET', '/appium/capabilities');
    if (status === 404 && Gone.safeParse(value).success) return true;
    const given = Wrapped.safeParse(value).data?.capabilities ?? value;
    ensure(status === 200, 'PROTOCOL_UNSUPPORTED');
    this.#assertOwn(parseOrFail(Capabilities, given, 'PROTOCOL_UNSUPPORTED'));
    return false;
  }

  async delete(): Promise<void> {
    const { status, value } = await this.#ask('DELETE', '');
    ensure(status === 200 && value === null, 'ACTION_UNKNOWN');
  }

  #assertOwn(capabilities: z.infer<typeof Capabilities>): void {
    const { platform, deviceKeySnapshot, packageSnapshot } = this.#binding;
    const isIos = platform === 'IOS';
    /** Servers name a capability with or without their prefix, some both ways. */
    const says = (name: string, expected: string, isExact = true) => {
      const values = [capabilities[`appium:${name}`], capabilities[name]].filter(
        (value) => value !== undefined,
      );
      return (
        values.length > 0 &&
        values.every((value) =>
          isExact ? value === expected : String(value).toLowerCase() === expected.toLowerCase(),
        )
      );
    };
    const isOwn =
      String(capabilities.platformName).toLowerCase() === platform.toLowerCase() &&
      says('automationName', isIos ? 'XCUITest' : 'UiAutomator2', false) &&
      says('udid', deviceKeySnapshot) &&
      says(isIos ? 'bundleId' : 'appPackage', packageSnapshot);
    ensure(isOwn, 'DEVICE_DISCONNECTED');
  }

  async #ask(method: 'GET' | 'DELETE', suffix: string): Promise<{ status: number; value: unknown }> {
    const response = await this.#transport(this.#path + suffix, {
      method,
      headers: { Accept: 'application/json' },
      redirect: 'error',
      signal: joinSignals(this.#signal, timeLimit(requestLimitMs)),
    });
    ensure(response.body !== null, 'PROTOCOL_UNSUPPORTED');
    const tooLarge = () => new DiscoveryContractError('PAYLOAD_TOO_LARGE');
    const text = (await readBounded(response.body, largestReply, tooLarge)).toString();
    const { value } = parseOrFail(Reply, JSON.parse(text), 'PROTOCOL_UNSUPPORTED');
    return { status: response.status, value };
  }
}
