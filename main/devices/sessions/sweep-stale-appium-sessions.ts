import { z } from 'zod';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { boundedText, type MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { diagnosticFetch } from '../../core/diagnostics/diagnostic-fetch.ts';
import { readBounded } from '../../core/http/read-bounded.ts';
import { requireLocalOrigin } from '../connected/local-origin.ts';
import { AppiumCommandError } from '../webdriver/appium-command-error.ts';
import type { Transport } from '../webdriver/appium-connection.ts';

const sweepLimitMs = 30_000;
const largestReply = 1_048_576;

const Session = z.object({ capabilities: z.record(z.string(), z.unknown()) });
const SessionList = z.array(Session.extend({ id: boundedText(200) })).max(100);
const Reply = z.object({ value: z.unknown() });
const Refusal = z.object({ error: z.string() });
const SessionDevice = z.object({ platformName: z.string(), udid: z.string().min(1) });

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

  const isOnDevice = ({ capabilities }: z.infer<typeof Session>) => {
    const { 'appium:udid': udid = capabilities.udid, platformName } = capabilities;
    const { data: device } = SessionDevice.safeParse({ platformName, udid });
    if (!device) throw new DiscoveryContractError('PROTOCOL_UNSUPPORTED');
    return device.platformName.toLowerCase() === platform && device.udid === deviceId;
  };
  const listStale = async () => SessionList.parse(await ask('/appium/sessions')).filter(isOnDevice);

  try {
    for (const { id } of await listStale()) {
      const path = `/session/${encodeURIComponent(id)}`;
      const current = await ask(`${path}/appium/capabilities`).catch(nullIfGone);
      if (current === null) continue;
      if (!isOnDevice(Session.parse(current))) throw new DiscoveryContractError('VERSION_CONFLICT');
      await ask(path, 'DELETE').catch(nullIfGone);
    }
    if ((await listStale()).length > 0) throw new DiscoveryContractError('ACTION_UNKNOWN');
  } catch (error) {
    if (error instanceof DiscoveryContractError) throw error;
    throw new DiscoveryContractError('APPIUM_UNAVAILABLE', [], { cause: error });
  }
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
