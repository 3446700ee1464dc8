import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http';
import { answer } from './answer.ts';
import { readBody } from './body.ts';
import type { Faults, Seen } from './faults.ts';
import { Refusal } from './refusal.ts';
import type { Router } from './router.ts';
import { Plain } from './routes.ts';
import type { Site } from './site.ts';

/** Reads a request, has it answered and puts the answer into its envelope. */
export function listener(site: Site, router: Router, faults: Faults): RequestListener {
  return (request, response) => {
    handle(request, response).catch((error) => {
      // A client may give up before it sent everything; that concerns nobody else.
      if (request.complete) console.error(request.method, request.url, error);
      response.destroy();
    });
  };

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const address = new URL(request.url ?? '/', site.origin);
    const seen = faults.see({
      method: request.method ?? 'GET',
      path: address.pathname,
      query: queryOf(address.searchParams),
      body: await readBody(request),
      size: Number(request.headers['content-length'] ?? 0),
      token: request.headers.authorization?.replace(/^Bearer /, ''),
      ignored: [],
    });
    const fault = await faults.strike(seen);
    const reply = fault?.instead ?? replyTo(seen);
    seen.status = reply.status;
    if (fault?.loseReply) response.destroy();
    else send(response, reply);
  }

  function replyTo(seen: Seen): Plain {
    try {
      const found = router.find(seen.method, seen.path);
      if (!found) throw new Refusal(404, 'api.error.notFound');
      const reply = site.db.atomically(() => answer(site, found, seen));
      return reply instanceof Plain
        ? reply
        : envelope(reply.status, { code: reply.status, data: reply.data });
    } catch (error) {
      if (error instanceof Refusal) return envelope(error.status, error.envelope);
      console.error(seen.method, seen.path, error);
      return envelope(500, { code: 500, data: null, messageKey: 'api.error.server', message: String(error) });
    }
  }
}

export function envelope(status: number, content: unknown): Plain {
  return new Plain(JSON.stringify(content), { 'content-type': 'application/json; charset=utf-8' }, status);
}

function send(response: ServerResponse, { status, headers, body }: Plain): void {
  const length = Buffer.byteLength(body);
  response.writeHead(status, { 'cache-control': 'no-store', 'content-length': length, ...headers });
  response.end(body);
}

function queryOf(parameters: URLSearchParams): Seen['query'] {
  const entries = [...new Set(parameters.keys())].map((name) => {
    const values = parameters.getAll(name);
    return [name, values.length > 1 ? values : (values[0] ?? '')];
  });
  return Object.fromEntries(entries);
}
