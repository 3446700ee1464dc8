import { afterAll, beforeAll, expect, test } from 'vitest';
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
  const activity = { isBusy: false };
  const ensure = createEnsureAgentProject({
    registry: computer.registry,
    auth: computer.auth,
    agentName: computer.name,
    isLocallyBusy: () => activity.isBusy,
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
