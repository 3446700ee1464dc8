import { randomUUID } from 'node:crypto';
import { beforeEach, expect, test, vi } from 'vitest';
import { openExplorationSite } from '../../dev/test/exploration-site.ts';

/** It doesn't tell which sessions it has. */
const site = openExplorationSite('somebody');
beforeEach(() => {
  Object.assign(site.control.explorer, { questionAt: 2, screenLimit: 3 });
});

test("explores with somebody's own automation server", async () => {
  const { openEngine, phone } = await site.openComputer();
  const { start, finish } = openEngine();
  await start();
  expect(await finish()).toMatchObject({ phase: 'FINISHED', outcome: 'COMPLETED', errorCode: null });
  expect(phone.isAutomated).toBe(false);
});

test('names that server if the phone is not free, and leaves nothing to clean up', async () => {
  const { openEngine, phone } = await site.openComputer();
  phone.behave({ createSession: { error: 'session not created' } });
  const { start, reach } = openEngine();
  await start();
  const end = { phase: 'FINISHED', outcome: 'FAILED', errorCode: 'APPIUM_UNAVAILABLE' };
  expect(await reach('FINISHED', 'RECOVERY_REQUIRED')).toMatchObject(end);
});

test('ends a session there that came after nobody waited for it any more', async () => {
  const { openEngine, phone } = await site.openComputer();
  phone.behave({ createSession: { lastsMs: 1500 } });
  const { start, reach, controller } = openEngine();
  const { projectId, runId } = await start();
  await vi.waitFor(() => expect(phone.commands.at(-1)?.name).toBe('createSession'));
  const run = { projectId: projectId ?? '', runId: runId ?? '' };
  await controller.cancel(run, { idempotencyKey: randomUUID(), preserveResults: false });
  expect(await reach('FINISHED', 'RECOVERY_REQUIRED')).toMatchObject({ outcome: 'CANCELLED' });
  expect(phone.isAutomated).toBe(false);
});
