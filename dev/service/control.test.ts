/*
 * Tries out the faults that a test can lay on a running service: failing a set number of times,
 * answering with foreign content, losing a reply and holding a request back. The tests share one
 * service and its records, so their order counts. The last one needs the project that the second
 * creates, and the first expects to see no list requests but its own.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Control } from './control.ts';
import { type Service, startService } from './service.ts';

let service: Service;
let control: Control;
beforeAll(async () => {
  service = await startService({ sample: 'empty' });
  control = service.control;
});
afterAll(() => service.stop());

const list = () => control.as('emma', 'GET', '/api/projects');

test('a route fails as often as it was told to, or until it is healed', async () => {
  control.fail('GET /api/projects', 503, 'api.error.server', { times: 1 });
  expect(await list()).toMatchObject({ status: 503, messageKey: 'api.error.server' });
  expect((await list()).status).toBe(200);

  const heal = control.answer('GET /api/projects', '<h1>Bad gateway</h1>', { status: 502 });
  // `control.as` parses the reply as JSON, so the HTML page makes it throw and the 502 shows up
  // only in the request log below.
  await expect(list()).rejects.toThrow(SyntaxError);
  heal();
  expect((await list()).status).toBe(200);
  expect(control.requests('GET /api/projects').map((request) => request.status)).toEqual([
    503, 200, 502, 200,
  ]);
});

test('a lost reply has done its work, and the same key finds it again', async () => {
  const targets = { webUrl: null, androidPackage: null, iosBundleId: null };
  const project = { title: 'Tunnel', description: '', ...targets, idempotencyKey: randomUUID() };
  // Both calls send the same key, so the second finds the first one's project and the count stays
  // at 1.
  const create = () => control.as('emma', 'POST', '/api/projects', project);
  control.loseReply('POST /api/projects', { times: 1 });
  await expect(create()).rejects.toThrow('fetch failed');
  expect((await create()).data.title).toBe('Tunnel');
  expect(control.records.projects.where({}).count()).toBe(1);
});

test('a held request goes on when the test says so', async () => {
  const gate = Promise.withResolvers<void>();
  control.delay('GET /api/projects/:projectId', gate.promise, { times: 1 });
  const [project] = control.records.projects.where({}).all();
  const held = control.as('emma', 'GET', `/api/projects/${project?.id}`);
  // The fault does not match the list's path, so the list can overtake the held request. Without
  // the hold, `held` could win the race.
  const early = await Promise.race([held, list().then(() => 'still waiting')]);
  expect(early).toBe('still waiting');
  gate.resolve();
  expect((await held).data.title).toBe('Tunnel');
});
