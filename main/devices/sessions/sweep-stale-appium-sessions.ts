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
import { isOwnSession } from '../webdriver/session-capabilities.ts';

const sweepLimitMs = 30_000;
const largestReply = 1_048_576;

const Session = z.object({ capabilities: z.record(z.string(), z.unknown()) });
type Session = z.infer<typeof Session>;
const ListedSession = Session.extend({ id: boundedText(200) });
type ListedSession = z.infer<typeof ListedSession>;
const SessionList = z.array(ListedSession).max(100);
const Reply = z.object({ value: z.unknown() });
const Refusal = z.object({ error: z.string() });
const SessionDevice = z.object({ platformName: z.string(), udid: z.string().min(1) });
type SessionDevice = z.infer<typeof SessionDevice>;

export type DeviceUse = 'free' | 'taken' | 'unclear';

/**
 * Every session of this application that could be found on the device has ended, but the server may hold others of it
 * there: an Appium that somebody started without its option for this lists none.
 */
export class UnlistedSessionsError extends DiscoveryContractError {
  constructor(options?: ErrorOptions) {
    super('APPIUM_UNAVAILABLE', [], options);
  }
}

/**
 * Ends every session of this application that the automation server still holds on a device. Only when this succeeds
 * is it certain that none is left; all failures have a code. Sessions of other programs are never ended: they
 * may have taken the device, which is unclear where the server doesn't say on which device one is.
 */
export async function sweepStaleAppiumSessions(
  appiumUrl: string,
  deviceId: string,
  platform: MobilePlatform,
  signal: AbortSignal,
  transport: Transport = diagnosticFetch,
): Promise<DeviceUse> {
  const origin = localOriginOf(appiumUrl);
  const limited = joinSignals(signal, timeLimit(sweepLimitMs));
  const ask = async (path: string, method = 'GET') =>
    readValue(await transport(origin + path, { method, redirect: 'error', signal: limited }));

  const end = (id: string) => ask(`/session/${encodeURIComponent(id)}`, 'DELETE').catch(nullIfGone);
  const isOnDevice = (session: Session) => {
    const device = deviceOf(session);
    return device?.platformName.toLowerCase() === platform && device.udid === deviceId;
  };
  const known = getKnownSessions(origin).filter(
    (session) => session.deviceId === deviceId && session.platform === platform,
  );
  const isOwn = ({ id, capabilities }: ListedSession) =>
    isOwnSession(capabilities) || known.some(({ sessionId }) => sessionId === id);

  /** Ends those that this application has begun since its start. */
  const endKnown = async () => {
    for (const session of known) {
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
    return SessionList.parse(sessions);
  };

  try {
    for (const session of (await list()).filter(isOwn)) {
      if (!isOnDevice(session)) continue;
      const path = `/session/${encodeURIComponent(session.id)}/appium/capabilities`;
      const current = await ask(path).catch(nullIfGone);
      if (current === null) continue;
      if (!isOnDevice(Session.parse(current))) throw new DiscoveryContractError('VERSION_CONFLICT');
      await end(session.id);
    }
    const left = await list();
    const ownLeft = left.filter(isOwn);
    if (ownLeft.some(isOnDevice)) throw new DiscoveryContractError('ACTION_UNKNOWN');
    if (!ownLeft.every(deviceOf)) throw new UnlistedSessionsError();
    if (left.some(isOnDevice)) return 'taken';
    return left.every(deviceOf) ? 'free' : 'unclear';
  } catch (error) {
    if (error instanceof DiscoveryContractError) throw error;
    throw new DiscoveryContractError('APPIUM_UNAVAILABLE', [], { cause: error });
  }
}

function deviceOf({ capabilities }: Session): SessionDevice | undefined {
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
