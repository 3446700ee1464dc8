import { expect, test, vi } from 'vitest';
import type { DesktopBridge } from '../shared/contracts/channels/desktop-bridge.ts';
import { openAccount } from './harness/account.ts';
import { startApplication } from './harness/start-application.ts';

type AgentPage = { desktopBridge: DesktopBridge };

/** Starts with this computer about to become an agent: the service has made it, its answer is on the way. */
async function startWhileRegistering() {
  const application = await startApplication({ signedIn: 'seoyeon' });
  const { page, service } = application;
  await page.getByRole('tab', { name: 'Settings' }).waitFor();
  const answered = Promise.withResolvers<void>();
  service.control.delay('POST /api/mobile-automation/auth/exchange-code', answered.promise);
  const registering = page.evaluate(() =>
    (window as unknown as AgentPage).desktopBridge.registerAgent({
      name: 'QA Mac',
      projectIds: ['prj_dalmuri'],
    }),
  );
  await vi.waitFor(() =>
    expect(service.control.requests('POST /api/mobile-automation/auth/exchange-code')).toHaveLength(1),
  );
  const agents = () => service.control.records.agents.where({ revoked: false }).all();
  return { ...application, registering, answer: answered.resolve, agents };
}

test('whoever signs out while the computer becomes an agent leaves none behind', async () => {
  const { page, service, answer, agents } = await startWhileRegistering();
  await (await openAccount(page)).getByRole('button', { name: 'Sign out' }).click();
  answer();
  await page.getByRole('button', { name: 'Sign in' }).waitFor();
  await vi.waitFor(() =>
    expect(service.control.records.agents.where({ revoked: true }).all()).toHaveLength(1),
  );
  expect(agents()).toEqual([]);
});

test('an agent whose owner lost the session on the way is replaced when the owner is back', async () => {
  const { page, service, registering, answer, agents } = await startWhileRegistering();
  service.control.expireSessions('seoyeon');
  answer();
  expect(await registering).toMatchObject({ status: 'error' });
  const signIn = page.getByRole('button', { name: 'Sign in' });
  await signIn.click();
  await page.getByRole('tab', { name: 'Settings' }).waitFor();
  const state = await page.evaluate(() =>
    (window as unknown as AgentPage).desktopBridge.ensureProjectAgent('prj_dalmuri'),
  );
  expect(state).toMatchObject({ status: 'registered', projectIds: ['prj_dalmuri'] });
  expect(agents()).toHaveLength(1);
});
