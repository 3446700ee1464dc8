/*
 * Runs the hook for changing a runner against a started service and checks that two changes of
 * different fields both survive. The service and the page's connection are set up once, before the
 * test, and the service is stopped at the end. Results are read from the service's own records,
 * not from the page's cache.
 */
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { connectPage, openSession } from '../../session/page-session.fixture.tsx';
import type { TestRunner } from './milestone-records.ts';
import { useUpdateTestRunner } from './test-runners.ts';

const service = await startService();
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

test('a runner is renamed beside the tester whom a colleague, or the user a moment ago, has chosen', async () => {
  const { testRunners } = control.records;
  const id = testRunners.where({ projectId: 'prj_dalmuri', name: 'Settings' }).first()?.id;
  const path = `/api/test-runners/${id}?projectId=prj_dalmuri`;
  // Read before the colleague's change, so `seen` is outdated by the time the hook gets it.
  const { data: seen }: { data: TestRunner } = await control.as('seoyeon', 'GET', path);
  const { use } = openSession();
  const update = use(() => useUpdateTestRunner());

  const theirs = { managerId: 'usr_haruto', expectedUpdatedAt: seen.updatedAt };
  // Sent past the page, which therefore learns nothing of the new tester.
  expect((await control.as('haruto', 'PATCH', path, theirs)).status).toBe(200);
  const renamed = await update.current.mutateAsync({ seen, change: { name: 'Options' } });
  expect(testRunners.find(id)).toMatchObject({ name: 'Options', managerId: 'usr_haruto' });

  // Both start from the same `renamed`, so whichever is stored second was based on an outdated
  // version.
  await Promise.all([
    update.current.mutateAsync({ seen: renamed, change: { managerId: 'usr_seoyeon' } }),
    update.current.mutateAsync({ seen: renamed, change: { name: 'Choices' } }),
  ]);
  expect(testRunners.find(id)).toMatchObject({ name: 'Choices', managerId: 'usr_seoyeon' });
});
