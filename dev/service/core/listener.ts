/*
 * Turns HTTP requests into replies. `handle` logs the request, lets a fault strike, takes the
 * reply from the fault or from `replyTo`, and sends it whole, line by line or not at all. The
 * entry in the log is the same object throughout, so the status and size of the reply are added to
 * what tests read later.
 */
import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import { answer } from './answer.ts';
import { readBody } from './body.ts';
import { type Faults, pass, type Seen, type Stream } from './faults.ts';
import { Refusal } from './refusal.ts';
import type { Router } from './router.ts';
import { Plain, type Route } from './routes.ts';
import type { ServiceContext } from './service-context.ts';

/** Reads a request, has it answered and puts the answer into its envelope. */
export function listener(context: ServiceContext, router: Router, faults: Faults): RequestListener {
  return (request, response) => {
    handle(request, response).catch((error) => {
      // A client may give up before it sent everything; that concerns nobody else.
      if (request.complete) console.error(request.method, request.url, error);
      response.destroy();
    });
  };

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (faults.isCutOff) return void response.destroy();
    // Comes before the body is read, so that `cutOff` also reaches requests that are still
    // arriving or waiting.
    faults.watch(response);
    const address = new URL(request.url ?? '/', context.origin);
    const seen = faults.see({
      method: request.method ?? 'GET',
      path: address.pathname,
      query: queryOf(address.searchParams),
      body: await readBody(request),
      size: Number(request.headers['content-length'] ?? 0),
      headers: request.headers,
      token: request.headers.authorization?.replace(/^Bearer /, ''),
      ignored: [],
    });
    const fault = await faults.strike(seen);
    // A fault with `instead` keeps the route from running at all, while a lost or late reply comes
    // after the work is done.
    const reply = fault?.instead ?? replyTo(seen);
    // Noted before the waiting and sending, so a reply that never arrives still has its status in
    // the log.
    seen.status = reply.status;
    seen.replySize = Buffer.byteLength(reply.body);
    await pass(fault?.replyAfter);
    // Follows the service's clock, so clients see the time that a test has moved on to.
    response.setHeader('date', new Date(context.clock.now()).toUTCString());
    if (fault?.loseReply) response.destroy();
    else if (fault?.stream) await sendLines(response, reply, fault.stream);
    else send(response, reply);
  }

  function replyTo(seen: Seen): Plain {
    // Declared outside the `try` so that the `catch` can use the route's own form of refusal; it
    // stays undefined when no route matched.
    let route: Route | undefined;
    try {
      const found = router.find(seen.method, seen.path);
      if (!found) throw new Refusal(404, 'api.error.notFound');
      route = found.route;
      const reply = context.db.atomically(() => answer(context, found, seen));
      return reply instanceof Plain
        ? reply
        : envelope(reply.status, { code: reply.status, data: reply.data });
    } catch (error) {
      if (error instanceof Refusal) {
        // A route may reword a refusal; otherwise the refusal's own status and envelope go out.
        const { status, envelope: content } = route?.rules.refusal?.(error) ?? error;
        return envelope(status, content);
      }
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
  // The reply's headers come last and so override the two defaults.
  response.writeHead(status, { 'cache-control': 'no-store', 'content-length': length, ...headers });
  response.end(body);
}

async function sendLines(response: ServerResponse, reply: Plain, { pause, cutIn }: Stream): Promise<void> {
  response.writeHead(reply.status, { 'cache-control': 'no-store', ...reply.headers });
  // Lets the client have the status and headers before the first pause is over.
  response.flushHeaders();
  // Splits after each line break and keeps it, so `a\nb\n` becomes `a\n` and `b\n` and the pieces
  // add up to the same body.
  const lines = reply.body.toString().split(/(?<=\n)/);
  for (const [index, line] of lines.entries()) {
    await (typeof pause === 'number' ? sleep(pause) : pause(index));
    if (index === cutIn) {
      // Of a line of 10 characters 5 are written, and the connection breaks once that write is
      // through, without a proper end.
      response.write(line.slice(0, line.length / 2), () => response.destroy());
      return;
    }
    response.write(line);
  }
  response.end();
}

/**
 * A name given once becomes a string, a repeated one a list: `a=1&a=2&b=3` gives `{ a: ['1', '2'],
 * b: '3' }`.
 */
function queryOf(parameters: URLSearchParams): Seen['query'] {
  const entries = [...new Set(parameters.keys())].map((name) => {
    const values = parameters.getAll(name);
    return [name, values.length > 1 ? values : (values[0] ?? '')];
  });
  return Object.fromEntries(entries);
}
