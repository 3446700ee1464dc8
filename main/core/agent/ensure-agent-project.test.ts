import { afterAll, beforeAll, expect, test } from 'vitest';
import { mobileTester } from '../../../dev/service/mobile-agent.fixture.ts';
import { type Service, startService } from '../../../dev/service/service.ts';
import { setUpComputer } from './agent-computer.fixture.ts';
import { createEnsureAgentProject } from './ensure-agent-project.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());

function setUp() {
  const computer = setUpComputer(service);
  const activity = { isBusy: false, isUnfinished: false };
  const ensure = createEnsureAgentProject({
    registry: computer.registry,
    auth: computer.auth,
    agentName: computer.name,
    isLocallyBusy: () => activity.isBusy,
    hasUnfinishedWork: () => activity.isUnfinished,
  });
  const { agents } = service.control.records;
  return { ...computer, activity, ensure, agents: () => agents.where({ name: computer.name }).all() };
}

test('registers the computer once and links it to every further project', async () => {
  const { auth, ensure, agents } = setUp();
  const [first, second] = await Promise.all([ensure('prj_dalmuri'), ensure('prj_harbour')]);
  expect(first).toMatchObject({ status: 'registered', projectIds: ['prj_dalmuri'] });
  expect(second).toMatchObject({ status: 'registered', projectIds: ['prj_dalmuri', 'prj_harbour'] });
  expect(agents()).toHaveLength(1);

  const refusal = { status: 'error', error: 'ACCESS_DENIED', projectIds: ['prj_dalmuri', 'prj_harbour'] };
  service.control.fail('POST /api/mobile-automation/agents/:agentId/projects', 403, undefined, { times: 1 });
  expect(await ensure('prj_other')).toMatchObject({ ...refusal, agentId: agents()[0]?.id });
  expect(await ensure('  ')).toMatchObject({ error: 'INVALID_INPUT' });
  await auth.logout();
  expect(await ensure('prj_dalmuri')).toMatchObject({ error: 'LOGIN_REQUIRED' });
});

test('replaces an agent that the server refuses, unless something still works with it', async () => {
  const { activity, ensure, agents } = setUp();
  await ensure('prj_dalmuri');
  for (const agent of agents()) service.control.records.agents.change(agent, { revoked: true });
  activity.isBusy = true;
  expect(await ensure('prj_dalmuri')).toMatchObject({ error: 'ACCESS_DENIED' });
  activity.isBusy = false;
  expect(await ensure('prj_dalmuri')).toMatchObject({ status: 'registered', agentId: agents()[1]?.id });
});

test('an agent of fifty projects begins anew with a further one, once nothing needs it any more', async () => {
  const { activity, agents, ensure, registry } = setUp();
  const { agents: known, mobileRuns } = service.control.records;
  await ensure('prj_dalmuri');
  await registry.reportDeviceInventory([
    { deviceId: 'R5', platform: 'android', status: 'READY', isRealDevice: true },
  ]);
  const [full] = agents();
  if (!full) throw new Error('No agent');
  const gone = Array.from({ length: 49 }, (_, index) => `prj_gone_${index}`);
  known.change(full, { allowedProjects: [...gone, 'prj_dalmuri'] });
  expect(await ensure('prj_dalmuri')).toMatchObject({ status: 'registered', agentId: full.id });

  const refusal = { status: 'error', error: 'PROJECT_LIMIT', agentId: full.id };
  for (const reason of ['isBusy', 'isUnfinished'] as const) {
    activity[reason] = true;
    expect(await ensure('prj_harbour'), reason).toMatchObject(refusal);
    activity[reason] = false;
  }
  const tester = mobileTester(service);
  const device = service.control.records.agentDevices.where({ agentId: full.id }).first();
  const { id } = (await tester.queue((await tester.saveVersion()).id, device?.id ?? '')).data;
  expect(mobileRuns.find(id)).toBeDefined();
  expect(await ensure('prj_harbour')).toMatchObject(refusal);
  service.control.fail('GET /api/mobile-automation/runs', 503, undefined, { times: 1 });
  expect(await ensure('prj_harbour')).toMatchObject({ error: 'REQUEST_FAILED' });
  expect(agents().map(({ revoked }) => revoked)).toEqual([false]);

  await tester.ask('POST', `runs/${id}/cancel`);
  expect(await ensure('prj_harbour')).toMatchObject({ status: 'registered', projectIds: ['prj_harbour'] });
  expect(agents().map(({ revoked }) => revoked)).toEqual([true, false]);
});
