import { openApplication } from '../../e2e/harness/application.ts';
import { startService } from '../service/service.ts';
import { timeToEmptyPage } from './empty-page.ts';
import { compare, type Figure } from './figure.ts';

/** The time to a usable login gate against that of the same browser for an empty page. */
export async function measure(): Promise<Figure[]> {
  const service = await startService({ sample: 'empty' });
  const [gate, emptyPage] = await compare(9, () => timeToGate(service), timeToEmptyPage);
  await service.stop();
  return [
    {
      name: `Start to login gate (${gate.toFixed(0)} ms) against an empty page`,
      value: gate / emptyPage,
      limit: 2,
      unit: 'times',
    },
  ];
}

async function timeToGate(service: Awaited<ReturnType<typeof startService>>): Promise<number> {
  const start = Date.now();
  // The page notes the moment itself, so that the watching does not count.
  const pageScript = `new MutationObserver((_changes, observer) => {
    if (!document.querySelector('.vostrel-desktop-login__submit:enabled')) return;
    observer.disconnect();
    window.gateShownAt = Date.now();
  }).observe(document, { childList: true, subtree: true, attributes: true })`;
  const { page, stop } = await openApplication({ service, pageScript });
  const shownAt = await page.waitForFunction(() => (window as { gateShownAt?: number }).gateShownAt);
  const time = Number(await shownAt.jsonValue()) - start;
  await stop();
  return time;
}
