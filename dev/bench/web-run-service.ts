/* Stands for the service during a web test run, in a thread of its own and as fast as can be. */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { parentPort, workerData } from 'node:worker_threads';

const page = '<h1>Ready</h1>';

const server = createServer(async (request, response) => {
  if (request.method === 'GET') return response.setHeader('content-type', 'text/html').end(page);
  await text(request);
  const now = Date.now();
  const reply = {
    ...workerData,
    serverTime: new Date(now).toISOString(),
    leaseExpiresAt: new Date(now + 15_000).toISOString(),
    acknowledgedClientSequence: 0,
    continueExecution: true,
  };
  response.end(JSON.stringify(reply));
});
await once(server.listen(0, '127.0.0.1'), 'listening');
parentPort?.postMessage(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
