import { randomUUID } from 'node:crypto';
import type { BrowserContext } from 'playwright-core';

/** Takes the ways around the proxy from every page, and tells when one is tried. */
export async function trapUnsupportedApis(context: BrowserContext, onUse: () => void): Promise<void> {
  const binding = `vostrelUnsupported_${randomUUID().replaceAll('-', '')}`;
  await context.exposeBinding(binding, onUse);
  await context.addInitScript(replaceApis, binding);
}

/** Runs within the page: nothing from outside this function is known there. */
function replaceApis(binding: string): void {
  const page = globalThis as unknown as Record<string, () => void>;
  for (const api of ['RTCPeerConnection', 'webkitRTCPeerConnection', 'WebTransport']) {
    Object.defineProperty(page, api, {
      configurable: false,
      writable: false,
      value: function unsupported() {
        page[binding]?.();
        throw new Error('Unsupported in QA test context');
      },
    });
  }
}
