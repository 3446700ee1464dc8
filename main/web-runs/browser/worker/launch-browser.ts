import type { BrowserServer } from 'playwright-core';
import { browserLaunchOptions } from '../browser-launch.ts';
import type { BrowserLaunchRequest } from '../browser-launch-request.ts';
import type { BrowserWorkerPlan } from '../browser-worker-plan.ts';
import { gateKeyVariable } from '../gate/gate-key-variable.ts';

export type BrowserDriver = Pick<typeof import('playwright-core'), 'chromium'>;

/** Starts the browser, or the script that becomes the browser once the gate has let it. */
export function launchBrowser(
  { chromium }: BrowserDriver,
  { plan, request, script }: { plan: BrowserWorkerPlan; request: BrowserLaunchRequest; script?: string },
): Promise<BrowserServer> {
  const { env, ...options } = browserLaunchOptions(request, plan.browserNonce);
  return chromium.launchServer({
    ...options,
    ...(script && { channel: undefined, executablePath: script }),
    env: { ...env, ...(script && { [gateKeyVariable]: plan.receiptKey }) },
    // The worker handles these signals itself, and ends the browser in its own order.
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
  });
}
