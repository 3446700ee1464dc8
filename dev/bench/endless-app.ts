/* Stands for a phone and its automation server, in a thread of its own: an app in which there is always more to open. */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';
import { writePngChunk } from '../../main/devices/capture/png-chunks.ts';
import { commandOf } from '../devices/automation-server/routes.ts';
import type { CommandName } from '../devices/screen/command-name.ts';
import { encodePng } from '../shell/image/codecs.ts';

/** How long each command takes on the phone; all others are done at once. */
export type CommandTimes = Partial<Record<CommandName, number>>;
type Body = { value: string; script: string; capabilities: { alwaysMatch: Record<string, string> } };

const lastsMs: CommandTimes = workerData;
const screens = 60;
const [width, height] = [1080, 2400];
/** How many screens further on each button leads. */
const leaps = [1, 7, 23];

const picture = drawScreen();
let appId = '';
let shown = 0;
let last: Promise<unknown> = Promise.resolve();

const idOf = (leap: number) => `${appId}:id/open_${shown}_${(shown + leap) % screens}`;
const answers: Record<CommandName, (element: string, body: Body) => unknown> = {
  getPageSource: () => source(),
  getScreenshot: () => pictureOf(shown).toString('base64'),
  getWindowRect: () => ({ x: 0, y: 0, width, height }),
  getOrientation: () => 'PORTRAIT',
  getCurrentPackage: () => appId,
  getActiveAppInfo: () => null,
  getAlertText: () => null,
  activateApp: () => null,
  back: () => null,
  findElements: (_, { value }) =>
    leaps
      .filter((leap) => idOf(leap) === value)
      .map((leap) => ({ 'element-6066-11e4-a52e-4f735466cecf': `${leap}` })),
  performActions: () => null,
  releaseActions: () => null,
  getText: (leap) => labelOf(Number(leap)),
  elementDisplayed: () => true,
  elementEnabled: () => true,
  getElementRect: (leap) => ({ x: 0, y: 1000 + leaps.indexOf(Number(leap)) * 200, width, height: 150 }),
  click: (leap) => {
    shown = (shown + Number(leap)) % screens;
  },
  setValue: () => null,
  clear: () => null,
  getAttribute: () => null,
  findElementsFromElement: () => [],
  updateSettings: () => null,
  getSettings: () => ({}),
};

const labelOf = (leap: number) => `Chapter ${(shown + leap) % screens}`;

function source(): string {
  const flags =
    'checkable="false" checked="false" enabled="true" focusable="true" focused="false" password="false"';
  const node = (id: string, text: string, top: number, isButton: boolean) =>
    `<android.widget.TextView package="${appId}" class="android.widget.TextView" text="${text}" resource-id="${id}" ` +
    `${flags} clickable="${isButton}" scrollable="false" bounds="[0,${top}][${width},${top + 20}]" displayed="true" />`;
  const buttons = leaps.map((leap, index) => node(idOf(leap), labelOf(leap), 1000 + index * 200, true));
  const lines = Array.from({ length: 100 }, (_, line) =>
    node(`${appId}:id/line_${line}`, `Line ${line} of chapter ${shown}`, line * 20, false),
  );
  return `<?xml version="1.0" encoding="UTF-8"?><hierarchy rotation="0">${[...buttons, ...lines].join('')}</hierarchy>`;
}

/** As large as a screen with a photo on it. */
function drawScreen(): Buffer {
  const data = Buffer.alloc(width * height * 4, 255);
  for (let pixel = 0; pixel < width * 800; pixel += 1) {
    const light = 128 + 100 * Math.sin(pixel / width / 90) + ((pixel * 7919) % 13) / 4 + Math.random() * 4;
    data.fill(Math.round(light), pixel * 4, pixel * 4 + 3);
  }
  return encodePng({ width, height, data });
}

/** The same picture, told apart by a comment. */
function pictureOf(screen: number): Buffer {
  const end = picture.length - 12;
  return Buffer.concat([
    picture.subarray(0, end),
    writePngChunk('tEXt', Buffer.from(`Comment\0${screen}`)),
    picture.subarray(end),
  ]);
}

let session: { id: string; created: number; capabilities: Record<string, string | undefined> } | undefined;

function begin({ capabilities: { alwaysMatch } }: Body) {
  appId = alwaysMatch['appium:appPackage'] ?? '';
  const capabilities = { platformName: 'Android', udid: alwaysMatch['appium:udid'], appPackage: appId };
  session = { id: 'endless', created: 0, capabilities };
  return { sessionId: session.id, capabilities };
}

function end() {
  session = undefined;
}

async function answer(method: string, path: string, body: Body): Promise<unknown> {
  if (path === '/status') return { ready: true, build: { version: '3.9.0' } };
  if (path === '/appium/sessions') return session ? [session] : [];
  const rest = path.replace(/^\/session(?:\/endless)?/, '');
  if (!rest) return method === 'POST' ? begin(body) : end();
  if (rest === '/appium/capabilities') return { capabilities: session?.capabilities };
  const { name, element = '' } = commandOf(method, rest, body.script);
  if (!name) throw new Error(`${method} ${path}`);
  // One command after another, as on a phone.
  const done = last.then(async () => {
    if (lastsMs[name]) await wait(lastsMs[name]);
    return answers[name](element, body);
  });
  last = done;
  return done;
}

const server = createServer(async (request, response) => {
  const { method = 'GET', url = '' } = request;
  const body = (method === 'POST' ? await json(request) : {}) as Body;
  response.setHeader('content-type', 'application/json');
  response.end(JSON.stringify({ value: (await answer(method, url, body)) ?? null }));
});
await once(server.listen(0, '127.0.0.1'), 'listening');
parentPort?.postMessage(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
