/*
 * Checks that a computer registered as an agent leaves no stray registration behind when its
 * account or its projects change. Two tests begin with a shared helper that stops at a delicate
 * moment: the service has the request, but its answer is held back. They change the session, let
 * the answer through and then read the service's records. The third test alters a record directly
 * to bring about a full list of projects.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { startService } from '../../dev/service/service.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { openAccount } from '../harness/account.ts';
import { startApplication } from '../harness/start-application.ts';

type AgentPage = { desktopBridge: DesktopBridge };

/** Shows the account while this computer becomes an agent: the service has made it, its answer is on the way. */
async function showAccountWhileRegistering() {
  const service = await startService();
  onTestFinished(() => service.stop());
  const exchange = 'POST /api/mobile-automation/auth/exchange-code';
  const { page } = await startApplication({ service, signedIn: 'seoyeon' });
  const account = await openAccount(page);
  // Reads the records anew at each call: without an argument the agents in force, with true the
  // revoked ones.
  const agents = (revoked = false) =>
    service.control.records.agents.where({ userId: 'usr_seoyeon', revoked }).all();
  // The window registers the computer by itself. It is done again here, as that answer can't wait for a slow page.
  await vi.waitFor(() => expect(agents()).toHaveLength(1));
  // This revokes the agent that the window registered. Its record stays and is kept as former, so
  // that the tests can tell it from the agent made next.
  await page.evaluate(() => (window as unknown as AgentPage).desktopBridge.disconnectAgent());
  const [former] = agents(true);

  const answered = Promise.withResolvers<void>();
  // The delay has to be in place before the request goes out, or the answer could arrive at once.
  service.control.delay(exchange, answered.promise);
  await page.evaluate(() => {
    // The result is not awaited, because it cannot come before answer() is called, and the helper
    // would never return.
    void (window as unknown as AgentPage).desktopBridge.ensureProjectAgent('prj_dalmuri');
  });
  // The first request was the window's own, the second is the one that is now held back.
  await vi.waitFor(() => expect(service.control.requests(exchange)).toHaveLength(2));
  return { page, account, service, answer: answered.resolve, agents, former };
}

test('whoever signs out while the computer becomes an agent leaves none behind', async () => {
  const { page, account, answer, agents, former } = await showAccountWhileRegistering();
  await account.getByRole('button', { name: 'Sign out' }).click();
  answer();
  await page.getByRole('button', { name: 'Sign in' }).waitFor();
  // The second entry is the agent whose answer came after the sign-out. It has to be revoked too,
  // not merely forgotten on this computer.
  await vi.waitFor(() => expect(agents(true)).toEqual([former, expect.anything()]));
  expect(agents()).toEqual([]);
});

test('an agent whose owner lost the session on the way is replaced when the owner is back', async () => {
  const { page, service, answer, agents } = await showAccountWhileRegistering();
  // The sessions end before the answer is let through, so the application learns of its agent when
  // it can no longer act for the account.
  service.control.expireSessions('seoyeon');
  answer();
  const signIn = page.getByRole('button', { name: 'Sign in' });
  await signIn.click();
  await page.getByRole('tab', { name: 'Settings' }).waitFor();
  const state = await page.evaluate(() =>
    (window as unknown as AgentPage).desktopBridge.ensureProjectAgent('prj_dalmuri'),
  );
  expect(state).toMatchObject({ status: 'registered', projectIds: ['prj_dalmuri'] });
  // Exactly one agent is in force, so the one from the lost session was not left beside its
  // replacement.
  expect(agents()).toHaveLength(1);
});

test('a computer with fifty projects works for the one that is open now', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { agents } = service.control.records;
  const own = (revoked: boolean) => agents.where({ userId: 'usr_seoyeon', revoked }).first();
  const ensure = () =>
    page.evaluate(() => (window as unknown as AgentPage).desktopBridge.ensureProjectAgent('prj_dalmuri'));
  await ensure();
  const former = own(false);
  if (!former) throw new Error('No agent');
  // The list is filled with prj_gone_0 to prj_gone_49, so the open project is not among the fifty.
  agents.change(former, { allowedProjects: Array.from({ length: 50 }, (_, index) => `prj_gone_${index}`) });
  expect(await ensure()).toMatchObject({ status: 'registered', projectIds: ['prj_dalmuri'] });
  // The old agent is revoked and the new one serves the open project alone, so the full list was
  // replaced and not extended.
  expect(own(true)?.id).toBe(former.id);
});
