import { randomUUID } from 'node:crypto';
import { createServer, type Server } from 'node:http';
import { json } from 'node:stream/consumers';
import { AppPage } from './app-page.ts';
import { type CommandBody, elementCommands, sessionCommands } from './commands.ts';
import { ServerRefusal } from './server-refusal.ts';

type Capabilities = Record<string, unknown>;
type Session = { id: string; capabilities: Capabilities; app: AppPage };

const sampleApp = 'example.dalmuri.app';

/** Answers as the automation server does, for any number of phones that all have the sample app. */
export function serveAutomation(): Server {
  const sessions = new Map<string, Session>();
  /** Apps go on between sessions, as on a phone. */
  const apps = new Map<string, AppPage>();

  async function startSession(wanted: Capabilities): Promise<unknown> {
    const capabilities = Object.fromEntries(
      Object.entries(wanted).map(([name, value]) => [name.replace('appium:', ''), value]),
    );
    const { platformName, udid, appPackage, bundleId, noReset } = capabilities;
    if ((appPackage ?? bundleId) !== sampleApp) throw new ServerRefusal(500, 'session not created');
    const platform = platformName === 'iOS' ? 'ios' : 'android';
    const phone = `${platform} ${udid}`;
    const running = apps.get(phone);
    const app = running ?? (await AppPage.open(platform, sampleApp));
    apps.set(phone, app);
    if (running && !noReset) await app.restart();
    const session = { id: randomUUID(), capabilities, app };
    sessions.set(session.id, session);
    return { sessionId: session.id, capabilities };
  }

  async function answer(method: string, path: string, body: CommandBody): Promise<unknown> {
    if (path === '/status') return { ready: true, message: 'Stand-in', build: { version: '3.9.0' } };
    if (path === '/appium/sessions')
      return [...sessions.values()].map(({ id, capabilities }) => ({ id, capabilities }));
    if (path === '/session') return startSession(body.capabilities.alwaysMatch);

    const [, id = '', rest = ''] = /^\/session\/([^/]+)(.*)$/.exec(path) ?? [];
    const session = sessions.get(id);
    if (!session) throw new ServerRefusal(404, 'invalid session id');
    if (method === 'DELETE' && !rest) return void sessions.delete(id);
    if (rest === '/appium/capabilities') return { capabilities: session.capabilities };

    const [, ref, property] = /^\/element\/([^/]+)\/(\w+)$/.exec(rest) ?? [];
    if (!ref) return known(sessionCommands[`${method} ${rest}`])(session.app, body);
    const element = await session.app.look(ref);
    if (!element) throw new ServerRefusal(404, 'stale element reference');
    return known(elementCommands[`${method} ${property}`])(session.app, element, body);
  }

  return createServer(async (request, response) => {
    const { method = 'GET', url = '' } = request;
    response.setHeader('content-type', 'application/json');
    try {
      const body = (method === 'POST' ? await json(request) : {}) as CommandBody;
      response.end(JSON.stringify({ value: (await answer(method, url, body)) ?? null }));
    } catch (error) {
      const { status, message } =
        error instanceof ServerRefusal ? error : { status: 500, message: 'unknown error' };
      response.writeHead(status).end(JSON.stringify({ value: { error: message, message: String(error) } }));
    }
  });
}

function known<Found>(command: Found | undefined): Found {
  if (!command) throw new ServerRefusal(404, 'unknown command');
  return command;
}
