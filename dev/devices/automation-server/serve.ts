import { createServer, type Server } from 'node:http';
import { json } from 'node:stream/consumers';
import { type CommandBody, elementCommands, sessionCommands } from './commands.ts';
import { ServerRefusal } from './server-refusal.ts';
import { type AssertInstalled, Sessions } from './sessions.ts';

/** Answers as the automation server does, for any number of phones that have the sample app. */
export function serveAutomation(assertInstalled: AssertInstalled = async () => {}): Server {
  const sessions = new Sessions(assertInstalled);

  async function answer(method: string, path: string, body: CommandBody): Promise<unknown> {
    if (path === '/status') return { ready: true, message: 'Stand-in', build: { version: '3.9.0' } };
    if (path === '/appium/sessions') return sessions.list();
    if (path === '/session') return sessions.start(body.capabilities.alwaysMatch);

    const [, id = '', rest = ''] = /^\/session\/([^/]+)(.*)$/.exec(path) ?? [];
    if (method === 'DELETE' && !rest) return sessions.end(id);
    const { app, capabilities } = await sessions.reach(id);
    if (rest === '/appium/capabilities') return { capabilities };
    const [, ref, property] = /^\/element\/([^/]+)\/(\w+)$/.exec(rest) ?? [];
    if (!ref) return known(sessionCommands[`${method} ${rest}`])(app, body);
    const element = await app.look(ref);
    if (!element) throw new ServerRefusal(404, 'stale element reference');
    return known(elementCommands[`${method} ${property}`])(app, element, body);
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
