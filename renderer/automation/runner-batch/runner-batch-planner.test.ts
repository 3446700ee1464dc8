import { afterAll, expect, test, vi } from 'vitest';
import { startService } from '../../../dev/service/service.ts';
import { checkApiRequest } from '../../../main/core/gateway/check-api-request.ts';
import { connectPage } from '../../core/session/page-session.fixture.tsx';
import { RunnerBatchPlanner } from './runner-batch-planner.ts';

const service = await startService();
const { records } = service.control;
connectPage({
  origin: service.origin,
  token: service.control.signIn('seoyeon').token,
  check: checkApiRequest,
});
afterAll(() => service.stop());

test('a long runner is planned whole and in its own order', async () => {
  const testRunnerId = records.testRunners.where({ name: 'Tonight' }).first()?.id ?? '';
  const [pattern] = records.testRecords.where({ testRunnerId }).all();
  if (!pattern) throw new Error('The sample has no such runner');
  const { id: _, ...record } = pattern;
  for (let count = 0; count < 200; count += 1) records.testRecords.add(record);

  const { signal } = new AbortController();
  const route = 'GET /api/mobile-automation/scenarios';
  const first = Promise.withResolvers<void>();
  service.control.delay(route, first.promise, { times: 1 });
  const planning = RunnerBatchPlanner.prepare(pattern.projectId, testRunnerId, 'ANDROID', signal);
  // The others are read meanwhile.
  await vi.waitFor(() => expect(service.control.requests(route).length).toBeGreaterThan(10));
  first.resolve();
  const plan = await planning;
  const listed = records.testRecords.where({ testRunnerId }).values('id');
  expect(listed.length).toBeGreaterThan(200);
  expect(plan.map((entry) => entry.record.id)).toEqual(listed);
});
