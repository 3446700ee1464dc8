import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { WebRunEvent } from '../../../shared/contracts/web-runs/web-run-event.ts';
import type { ResolveHost } from '../network/destination-guard.ts';
import { sampleSnapshot } from '../snapshot/sample-snapshot.fixture.ts';
import { runWebExecution } from './run-web-execution.ts';
import type { WebExecutionRequest } from './web-execution.ts';

export type Answer = string | ((asked: IncomingMessage, reply: ServerResponse) => void);

/** A site with one answer for each path; it remembers what it was asked for. */
export async function startSite(pages: Record<string, Answer>) {
  const asked: string[] = [];
  const server = createServer((request, reply) => {
    const path = new URL(request.url ?? '/', 'http://site').pathname;
    asked.push(request.url ?? '');
    const answer = pages[path];
    if (typeof answer === 'function') return answer(request, reply);
    reply
      .writeHead(answer === undefined ? 404 : 200, { 'content-type': 'text/html; charset=utf-8' })
      .end(answer);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  return {
    asked,
    port,
    origin: `http://127.0.0.1:${port}`,
    [Symbol.dispose]: () => {
      server.close();
      server.closeAllConnections();
    },
  };
}

export const scopeOf = (environmentHash: string) => ({
  serverUrl: 'https://service.test',
  userId: 'u1',
  projectId: 'p1',
  environmentId: 'e1',
  environmentHash,
  localTargetId: randomUUID(),
});

type Sample = Parameters<typeof sampleSnapshot>[0];

/** A page may go on while the service is asked about its run, which it isn't for each request. */
const serviceMs = 30;

/** Runs a script on real pages, in a real browser. */
export function runScript(
  sample: Sample,
  overrides: Pick<WebExecutionRequest, 'browser'> & Partial<WebExecutionRequest>,
  resolve?: ResolveHost,
) {
  const { snapshot, inputHash } = sampleSnapshot(sample);
  const scope = scopeOf(snapshot.environmentHash);
  const events: WebRunEvent[] = [];
  const { allowedOrigins = [sample.origin] } = sample;
  const handle = runWebExecution(
    {
      runId: 'run1',
      scope,
      snapshot,
      inputHash,
      stepIds: Object.fromEntries(snapshot.script.definition.steps.map(({ id }) => [id, `server-${id}`])),
      browserProfileDirectory: join(tmpdir(), 'vostrel-test-profiles'),
      localApprovals: allowedOrigins.map((origin) => ({ origin, addresses: ['127.0.0.1'] })),
      onEvent: async (event) => void events.push(event),
      assertCurrent: async (purpose) => {
        if (purpose !== 'PAGE') await wait(serviceMs);
      },
      ...overrides,
    },
    resolve,
  );
  return { ...handle, events, scope };
}

/** What was reported, in short. */
export const told = (events: WebRunEvent[]) =>
  events.map(({ type, stepId, payload }) => {
    const { status, verdict, errorCode, cleanupConfirmed } = payload as Record<string, unknown>;
    return [type, stepId, status, verdict, errorCode, cleanupConfirmed]
      .filter((part) => part != null)
      .join(' ');
  });
