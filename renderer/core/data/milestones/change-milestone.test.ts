import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { connectPage, openSession } from '../../session/page-session.fixture.tsx';
import { useUpdateMilestone } from './change-milestone.ts';
import type { Milestone, MilestoneStatus } from './milestone-records.ts';

const service = await startService();
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

const path = '/api/milestones/mil_waiting?projectId=prj_dalmuri';
const route = 'PATCH /api/milestones/mil_waiting';
const reasons = () =>
  control.records.milestoneChanges
    .where({ milestoneId: 'mil_waiting' })
    .all()
    .map(({ reason }) => reason);

async function openMilestone() {
  const seen: Milestone = (await control.as('seoyeon', 'GET', path)).data;
  const { use } = openSession();
  const update = use(() => useUpdateMilestone());
  return (status: MilestoneStatus, statusReason?: string) =>
    update.current.mutateAsync({ seen, change: { status }, statusReason });
}

test('statuses that are chosen before the first answer are all taken', async () => {
  const setStatus = await openMilestone();
  await Promise.all([setStatus('TESTING', 'First'), setStatus('DROP', 'Second')]);
  expect(control.records.milestones.find('mil_waiting')?.status).toBe('DROP');
  expect(reasons().toSorted()).toEqual(['First', 'Second']);
});

test('a reason is stored once although the reply was lost, and refused where a colleague has given another', async () => {
  const setStatus = await openMilestone();
  control.loseReply(route, { times: 1 });
  await expect(setStatus('PENDING', 'Again')).rejects.toThrow();
  await setStatus('PENDING', 'Again');
  expect(reasons().filter((reason) => reason === 'Again')).toHaveLength(1);
  await expect(setStatus('PENDING', 'Mine')).rejects.toThrow();
});
