import { createServer, type Server } from 'node:http';
import { json } from 'node:stream/consumers';
import type { CommandBody } from '../screen/commands.ts';
import { DrivenPhones } from '../screen/driven-phones.ts';
import { ServerRefusal } from '../screen/server-refusal.ts';
import { commandOf } from './routes.ts';
import { Sessions } from './sessions.ts';

type RequestBody = CommandBody & { capabilities: { alwaysMatch: Record<string, unknown> }; script: string };

/**
 * Answers as the automation server does, for phones that have the sample app. Only one that was allowed to lists its
 * sessions.
 */
export function serveAutomation(phones = new DrivenPhones(undefined), listsSessions = true): Server {
  const sessions = new Sessions(phones);

  async function answer(method: string, path: string, body: RequestBody): Promise<unknown> {
    if (path === '/status') return { ready: true, message: 'Stand-in', build: { version: '3.9.0' } };
    if (path === '/appium/sessions') {
      if (!listsSessions) throw new ServerRefusal(500, 'unknown error');
      return sessions.list();
    }
    if (path === '/session') return sessions.start(body.capabilities.alwaysMatch);

    const [, id = '', rest = ''] = /^\/session\/([^/]+)(.*)$/.exec(path) ?? [];
    if (method === 'DELETE' && !rest) return sessions.end(id);
    const { phone, capabilities, ending } = sessions.reach(id);
    if (rest === '/appium/capabilities') return { capabilities };
    const { name, element, attribute } = commandOf(method, rest, body.script);
    if (!name) throw new ServerRefusal(404, 'unknown command');
    const asked = attribute ? { ...body, name: attribute } : body;
    return phone.carryOut(name, asked, ending.signal, element);
  }

  return createServer(async (request, response) => {
    const { method = 'GET', url = '' } = request;
    response.setHeader('content-type', 'application/json');
    try {
      const body = (method === 'POST' ? await json(request) : {}) as RequestBody;
      response.end(JSON.stringify({ value: (await answer(method, url, body)) ?? null }));
    } catch (error) {
      const { status, message } =
        error instanceof ServerRefusal ? error : { status: 500, message: 'unknown error' };
      response.writeHead(status).end(JSON.stringify({ value: { error: message, message: String(error) } }));
    }
  });
}
