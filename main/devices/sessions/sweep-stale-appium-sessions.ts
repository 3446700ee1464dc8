import { z } from 'zod';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { boundedText, type MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { diagnosticFetch } from '../../core/diagnostics/diagnostic-fetch.ts';
import { readBounded } from '../../core/http/read-bounded.ts';
import { requireLocalOrigin } from '../connected/local-origin.ts';
import { AppiumCommandError } from '../webdriver/appium-command-error.ts';
import type { Transport } from '../webdriver/appium-connection.ts';
import { forgetSession, getKnownSessions } from '../webdriver/known-sessions.ts';

const sweepLimitMs = 30_000;
const largestReply = 1_048_576;

const Session = z.object({ capabilities: z.record(z.string(), z.unknown()) });
const SessionList = z.array(Session.extend({ id: boundedText(200) })).max(100);
const Reply = z.object({ value: z.unknown() });
const Refusal = z.object({ error: z.string() });
const SessionDevice = z.object({ platformName: z.string(), udid: z.string().min(1) });
type SessionDevice = z.infer<typeof SessionDevice>;

/**
 * Every session that could be found on the device has ended, but the server may hold others there: it lists none, or one
 * without its device. An Appium that somebody started without its option for this lists none.
 */
export class UnlistedSessionsError extends DiscoveryContractError {
  constructor(options?: ErrorOptions) {
    super('APPIUM_UNAVAILABLE', [], options);
  }
}

/**
 * Ends every session that the automation server still holds on a device. Only when this succeeds is it certain
 * that none is left; all failures have a code.
 */
export async function sweepStaleAppiumSessions(
  appiumUrl: string,
  deviceId: string,
  platform: MobilePlatform,
  signal: AbortSignal,
  transport: Transport = diagnosticFetch,
): Promise<void> {
  const origin = localOriginOf(appiumUrl);
  const limited = joinSignals(signal, timeLimit(sweepLimitMs));
  const ask = async (path: string, method = 'GET') =>
    readValue(await transport(origin + path, { method, redirect: 'error', signal: limited }));

  const end = (id: string) => ask(`/session/${encodeURIComponent(id)}`, 'DELETE').catch(nullIfGone);
  const isOnDevice = (device: SessionDevice | undefined) =>
    device?.platformName.toLowerCase() === platform && device.udid === deviceId;

  /** Ends those that this application has begun since its start. */
  const endKnown = async () => {
    for (const session of getKnownSessions(origin)) {
      if (session.deviceId !== deviceId || session.platform !== platform) continue;
      await end(session.sessionId);
      forgetSession(session);
    }
  };
  const list = async () => {
    const sessions = await ask('/appium/sessions').catch(async (cause) => {
      if (!(cause instanceof AppiumCommandError)) throw cause;
      await endKnown();
      throw new UnlistedSessionsError({ cause });
    });
    return SessionList.parse(sessions).map((session) => ({ id: session.id, device: deviceOf(session) }));
  };

  try {
    for (const { id, device } of await list()) {
      if (!isOnDevice(device)) continue;
      const current = await ask(`/session/${encodeURIComponent(id)}/appium/capabilities`).catch(nullIfGone);
      if (current === null) continue;
      if (!isOnDevice(deviceOf(Session.parse(current)))) throw new DiscoveryContractError('VERSION_CONFLICT');
      await end(id);
    }
    const left = (await list()).map(({ device }) => device);
    if (left.some(isOnDevice)) throw new DiscoveryContractError('ACTION_UNKNOWN');
    if (left.includes(undefined)) throw new UnlistedSessionsError();
  } catch (error) {
    if (error instanceof DiscoveryContractError) throw error;
    throw new DiscoveryContractError('APPIUM_UNAVAILABLE', [], { cause: error });
  }
}

function deviceOf({ capabilities }: z.infer<typeof Session>): SessionDevice | undefined {
  const { 'appium:udid': udid = capabilities.udid, platformName } = capabilities;
  return SessionDevice.safeParse({ platformName, udid }).data;
}

function localOriginOf(address: string): string {
  try {
    return requireLocalOrigin(address);
  } catch (cause) {
    throw new DiscoveryContractError('INPUT_INVALID', [], { cause });
  }
}

async function readValue({ ok, status, body }: Response): Promise<unknown> {
  if (!body) throw new DiscoveryContractError('APPIUM_UNAVAILABLE');
  const bytes = await readBounded(
    body,
    largestReply,
    () => new DiscoveryContractError('PROTOCOL_UNSUPPORTED'),
  );
  const { value } = Reply.parse(JSON.parse(bytes.toString()));
  const { data: refusal } = Refusal.safeParse(value);
  if (!ok || refusal) throw new AppiumCommandError(status, refusal?.error);
  return value;
}

/** A session that has ended by itself meanwhile is as good as one that was ended here. */
function nullIfGone(error: unknown): null {
  if (error instanceof AppiumCommandError && error.isSessionGone) return null;
  throw error;
}
