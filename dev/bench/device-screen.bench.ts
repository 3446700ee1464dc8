import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { SaxesParser } from 'saxes';
import { parseUiHierarchy } from '../../main/devices/hierarchy/parse-ui-hierarchy.ts';
import { WebDriverClient } from '../../main/devices/webdriver/webdriver-client.ts';
import { compare, type Figure, timed } from './figure.ts';
import { readKeptMemory } from './kept-memory.ts';

const rounds = 60;
/** As often as a test asks in 30 minutes for an element that does not show. */
const polls = 18_000;
/** Some memory comes and goes by itself, which counts for little over several such times. */
const times = 4;

/** What it costs to know a phone's screen, once and over a long time. */
export async function measure(): Promise<Figure[]> {
  const source = largeScreen();
  let longestHold = Infinity;
  const [whole, parserAlone] = await compare(
    rounds,
    async () => {
      const hold = await watchHold(() => parseUiHierarchy(source, 'android'));
      longestHold = Math.min(longestHold, hold.longestMs);
      return hold.durationMs;
    },
    () =>
      timed(async () => {
        const parser = new SaxesParser();
        parser.on('opentag', () => {});
        parser.write(source).close();
      }),
  );
  return [
    {
      name: 'Elements of a screen of 5,000 against its XML alone',
      value: whole / parserAlone,
      limit: 2,
      unit: 'times',
    },
    { name: 'Longest hold of the main process meanwhile', value: longestHold, limit: 50, unit: 'ms' },
    { name: 'Memory kept by 30 minutes of polling', value: await pollForLong(), limit: 2, unit: 'MB' },
  ];
}

/** As UiAutomator2 writes it, and nearly as long as a source may be. */
function largeScreen(): string {
  const flags =
    'checkable="false" checked="false" clickable="true" enabled="true" focusable="true" focused="false" ' +
    'long-clickable="false" password="false" scrollable="false" selected="false"';
  const node = (index: number) =>
    `<android.widget.TextView index="${index % 20}" package="com.example.shop" class="android.widget.TextView" ` +
    `text="Item ${index}" resource-id="com.example.shop:id/title" ${flags} ` +
    `bounds="[0,${index}][1080,${index + 63}]" displayed="true" />`;
  const row = (first: number) =>
    `<android.view.ViewGroup class="android.view.ViewGroup" package="com.example.shop" bounds="[0,0][1080,2400]">${Array.from({ length: 19 }, (_, index) => node(first + index)).join('')}</android.view.ViewGroup>`;
  return `<hierarchy rotation="0">${Array.from({ length: 250 }, (_, index) => row(index * 20)).join('')}</hierarchy>`;
}

/** How long the work took, and the longest time in which nothing else had its turn. */
async function watchHold(work: () => Promise<unknown>): Promise<{ durationMs: number; longestMs: number }> {
  let longestMs = 0;
  let lastTurn = performance.now();
  const noteTurn = () => {
    longestMs = Math.max(longestMs, performance.now() - lastTurn);
    lastTurn = performance.now();
  };
  let isWatching = true;
  const watch = () => {
    noteTurn();
    if (isWatching) setImmediate(watch);
  };
  setImmediate(watch);
  const durationMs = await timed(work);
  noteTurn();
  isWatching = false;
  return { durationMs, longestMs };
}

async function pollForLong(): Promise<number> {
  const server = createServer((request, response) => {
    response.end(JSON.stringify({ value: request.url === '/session' ? { sessionId: 'session' } : [] }));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const driver = new WebDriverClient({ serverUrl: origin, platform: 'android', deviceId: 'phone' });
  await driver.startSession('com.example.shop');
  const { signal } = new AbortController();
  const poll = async (count: number) => {
    for (let index = 0; index < count; index += 1) await driver.findElements('resourceId', 'buy', { signal });
    return readKeptMemory();
  };
  const before = await poll(polls / 4);
  const after = await poll(times * polls);
  server.closeAllConnections();
  server.close();
  return Math.max(0, after - before) / times;
}
