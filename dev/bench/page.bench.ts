/*
 * Times requests to the service from inside the page, so that the clock covers the way through the
 * bridge and back but not the automation's own calls. A small reply comes first; then another path
 * is made to answer with a large body and asked in fewer rounds.
 */
import { openApplication } from '../../e2e/harness/application.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import type { Figure } from './figure.ts';
import { fiveMegabytes } from './large-reply.ts';

declare const desktopBridge: DesktopBridge;

/** How long a page waits for a reply, through the bridge and back. */
export async function measure(): Promise<Figure[]> {
  const { page, service, stop } = await openApplication({ service: { sample: 'empty' }, signedIn: 'emma' });
  await page.waitForSelector('button');
  const waitFor = (path: string, rounds: number) =>
    page.evaluate(
      async ([path, rounds]) => {
        const times: number[] = [];
        for (let round = 0; round < rounds; round += 1) {
          const start = performance.now();
          await desktopBridge.requestApi({ path });
          times.push(performance.now() - start);
        }
        // The median, so that a few slow rounds don't show: of 100 sorted times the one at index
        // 50, of 9 the one at index 4. Without rounds the list is empty and the answer is NaN.
        return times.sort((a, b) => a - b)[Math.floor(rounds / 2)] ?? Number.NaN;
      },
      [path, rounds] as const,
    );
  const small = await waitFor('/api/users/me', 100);
  service.control.answer('GET /api/projects', fiveMegabytes, { type: 'application/json' });
  const large = await waitFor('/api/projects', 9);
  await stop();
  return [
    { name: 'Small request of a page', value: small, limit: 10, unit: 'ms' },
    { name: '5 MB to a page', value: large, limit: 500, unit: 'ms' },
  ];
}
