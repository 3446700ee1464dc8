import { setTimeout as wait } from 'node:timers/promises';
import { readForegroundApp } from '../run/foreground-app.ts';
import type { RuntimeContext } from '../run/runtime-context.ts';
import type { WaysOut } from '../segment/ways-out.ts';

const longestStartMs = 10_000;
const pauseMs = 500;

/**
 * Brings the explored app to the front if another one is there. It is started, as no key may be pressed in another app.
 * If the app itself shows what can't be explored, it begins anew. Returns whether exploring can go on.
 */
export async function returnToApp(
  { driver, signal, beforeCommand, restartApp }: RuntimeContext,
  appId: string,
  waysOut: WaysOut,
  isScreenBlocked: boolean,
): Promise<boolean> {
  const isInFront = async () => {
    await beforeCommand('PREPARING');
    return (await readForegroundApp(driver, { signal })) === appId;
  };
  const hasStarted = async () => {
    const deadline = performance.now() + longestStartMs;
    while (!(await isInFront())) {
      if (performance.now() >= deadline) return false;
      await wait(pauseMs, undefined, { signal });
    }
    return true;
  };
  try {
    const wasInFront = await isInFront();
    if (wasInFront && !isScreenBlocked) return true;
    waysOut.refuseLast();
    if (wasInFront) {
      if (!waysOut.mayBeginAnew()) return false;
      await restartApp();
      return await hasStarted();
    }
    await driver.activateApp(appId, { signal });
    if (await hasStarted()) return true;
    // A question of the system stays above the app until that begins anew.
    await restartApp();
    return await hasStarted();
  } catch {
    signal.throwIfAborted();
    return false;
  }
}
