import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { deflateSync } from 'node:zlib';
import { onTestFinished } from 'vitest';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { writePngChunk } from '../capture/png-chunks.ts';
import type { AppiumSessionOptions } from './appium-session.ts';
import { WebDriverClient } from './webdriver-client.ts';

type Call = { route: string; body: unknown };
type Answer = (call: Call, response: ServerResponse) => unknown;

const element = (id: string) => ({ 'element-6066-11e4-a52e-4f735466cecf': id });

/** An automation server whose answers a test changes: each is the command's value, or written by hand. */
export async function startScriptedServer(platform: MobilePlatform = 'android') {
  const calls: Call[] = [];
  /** The app that the session began with. */
  let front: unknown;
  const answers: Record<string, Answer> = {
    'POST /session': () => ({ sessionId: 's/1', capabilities: { platformName: platform, udid: 'phone-1' } }),
    'POST /execute/sync': () => front,
    'GET /window/rect': () => ({ x: 0, y: 0, width: 400, height: 800 }),
    'GET /orientation': () => 'PORTRAIT',
    'GET /screenshot': () => tinyPng,
    'POST /elements': () => [element('e1')],
    'GET /element/e1/text': () => 'Buy',
    'GET /element/e1/displayed': () => true,
  };
  const server = createServer(async (request, response) => {
    const path = request.url?.replace(/^\/session\/s%2F1/, '');
    const sent = await text(request);
    const call = { route: `${request.method} ${path}`, body: sent ? JSON.parse(sent) : undefined };
    calls.push(call);
    front = call.body?.capabilities?.alwaysMatch['appium:appPackage'] ?? front;
    const value = (await answers[call.route]?.(call, response)) ?? null;
    if (!response.headersSent && !response.destroyed) response.end(JSON.stringify({ value }));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => {
    server.close();
    server.closeAllConnections();
  });
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    origin,
    answers,
    calls,
    routes: () => calls.map(({ route }) => route),
    client: (options: Partial<AppiumSessionOptions> = {}) =>
      new WebDriverClient({ serverUrl: origin, platform, deviceId: 'phone-1', ...options }),
  };
}

/** The way in which the server refuses a command. */
export const refuse =
  (status: number, error: string, message = ''): Answer =>
  (_, response) =>
    response.writeHead(status).end(JSON.stringify({ value: { error, message } }));

const header = Buffer.from([0, 0, 0, 1, 0, 0, 0, 1, 8, 2, 0, 0, 0]);
/** One red pixel. */
export const tinyPng = Buffer.concat([
  Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]),
  writePngChunk('IHDR', header),
  writePngChunk('IDAT', deflateSync(Buffer.from([0, 255, 0, 0]))),
  writePngChunk('IEND', Buffer.alloc(0)),
]).toString('base64');
