/* Stands for the service and the automation server of a run, in a thread of its own and as fast as can be. */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { parentPort } from 'node:worker_threads';

const element = { 'element-6066-11e4-a52e-4f735466cecf': 'e1' };

/**
 * The end of the path alone picks the reply, so the ids within it don't matter. A claim is
 * answered with no run, a heartbeat is renewed, and any other path counts as a delivery of events
 * that are all accepted.
 */
function serviceReply(path: string, body: { devices?: unknown[]; events?: unknown[] }): unknown {
  if (path.endsWith('/devices')) {
    return { agentId: 'agent', deviceCount: body.devices?.length, devices: body.devices };
  }
  if (path.endsWith('/claim')) return { claimed: false, reason: 'NO_QUEUED_RUNS' };
  if (path.endsWith('/heartbeat')) return { renewed: true, cancelRequested: false };
  return { acceptedEvents: body.events?.length ?? 0 };
}

function phoneReply(path: string): unknown {
  if (path === '/status') return { ready: true };
  if (path === '/session') return { sessionId: 's' };
  if (path.endsWith('/elements')) return [element];
  return path.endsWith('/displayed') ? true : null;
}

const server = createServer(async (request, response) => {
  const { url = '' } = request;
  // The body is read to its end before the reply, but only parsed for paths under /api/, so those
  // must send JSON while the others may send nothing.
  const body = await text(request);
  const reply = url.startsWith('/api/')
    ? { code: 200, data: serviceReply(url, JSON.parse(body)) }
    : { value: phoneReply(url) };
  response.end(JSON.stringify(reply));
});
// Port 0 lets the system choose a free one, so the address is known, and posted to the parent,
// only after listening has begun.
await once(server.listen(0, '127.0.0.1'), 'listening');
parentPort?.postMessage(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
