import { expect, onTestFinished, test, vi } from 'vitest';
import { startService } from '../dev/service/service.ts';
import type { DesktopBridge } from '../shared/contracts/channels/desktop-bridge.ts';
import { openAccount } from './harness/account.ts';
import { startApplication } from './harness/start-application.ts';

type AgentPage = { desktopBridge: DesktopBridge };

/** Starts with this computer about to become an agent: the service has made it, its answer is on the way. */
async function startWhileRegistering() {
  const service = await startService();
  onTestFinished(() => service.stop());
  const exchange = 'POST /api/mobile-automation/auth/exchange-code';
  const answered = Promise.withResolvers<void>();
  service.control.delay(exchange, answered.promise);
  // The selected project has the computer registered as soon as the window knows of the user's rights.
  const { page } = await startApplication({ service, signedIn: 'seoyeon' });
  await vi.waitFor(() => expect(service.control.requests(exchange)).toHaveLength(1));
  const agents = (revoked = false) =>
    service.control.records.agents.where({ userId: 'usr_seoyeon', revoked }).all();
  return { page, service, answer: answered.resolve, agents };
}

test('whoever signs out while the computer becomes an agent leaves none behind', async () => {
  const { page, answer, agents } = await startWhileRegistering();
  await (await openAccount(page)).getByRole('button', { name: 'Sign out' }).click();
  answer();
  await page.getByRole('button', { name: 'Sign in' }).waitFor();
  await vi.waitFor(() => expect(agents(true)).toHaveLength(1));
  expect(agents()).toEqual([]);
});

test('an agent whose owner lost the session on the way is replaced when the owner is back', async () => {
  const { page, service, answer, agents } = await startWhileRegistering();
  service.control.expireSessions('seoyeon');
  answer();
  const signIn = page.getByRole('button', { name: 'Sign in' });
  await signIn.click();
  await page.getByRole('tab', { name: 'Settings' }).waitFor();
  const state = await page.evaluate(() =>
    (window as unknown as AgentPage).desktopBridge.ensureProjectAgent('prj_dalmuri'),
  );
  expect(state).toMatchObject({ status: 'registered', projectIds: ['prj_dalmuri'] });
  expect(agents()).toHaveLength(1);
});
