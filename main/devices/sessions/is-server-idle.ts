import { fetchAppiumValue } from '../connected/fetch-appium-value.ts';
import { areAllStartsAnswered } from './session-starts.ts';

/** Whether the automation server certainly holds no session, on whatever device. */
export async function isServerIdle(serverUrl: string, signal: AbortSignal): Promise<boolean> {
  if (!areAllStartsAnswered()) return false;
  const sessions = await fetchAppiumValue(`${serverUrl}/appium/sessions`, { signal }).catch(() => undefined);
  return Array.isArray(sessions?.value) && sessions.value.length === 0;
}
