import { randomUUID } from 'node:crypto';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openDevices } from '../../dev/devices/devices.ts';
import { startService } from '../../dev/service/service.ts';
import { trustCertificate } from '../../dev/service/trust.ts';
import { openExploringComputer } from '../../dev/test/exploring-computer.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import { startAutomation } from '../../dev/test/start-automation.ts';

/** A run whose automation server ends in the midst of exploring. */
async function loseServer() {
  const folder = mkdtempSync(join(tmpdir(), 'vostrel-ended-server-'));
  const devices = openDevices(folder);
  const service = await startService();
  onTestFinished(async () => {
    await service.stop();
    removeFolder(folder);
  });
  trustCertificate(service.certificate.cert);
  Object.assign(service.control.explorer, { questionAt: null, screenLimit: 4 });
  const sdk = devices.environment.ANDROID_SDK_ROOT;
  const automation = await startAutomation(sdk);
  const { openEngine, phone } = await openExploringComputer(service, devices, automation.origin);
  const engine = openEngine();
  const { projectId, runId } = await engine.start();
  await vi.waitFor(() => expect(phone.taps.length).toBeGreaterThan(1));
  await automation.stop();
  return {
    ...engine,
    run: { projectId: projectId ?? '', runId: runId ?? '' },
    async startAgain() {
      const { port } = new URL(automation.origin);
      onTestFinished((await startAutomation(sdk, 'application', port)).stop);
    },
  };
}

test('a run whose automation server has ended can be stopped with its results', async () => {
  const { controller, run } = await loseServer();
  await controller.cancel(run, { idempotencyKey: randomUUID(), preserveResults: true });
  expect(controller.getState()).toMatchObject({ phase: 'FINISHED', outcome: 'PARTIAL', errorCode: null });
});

test('a run goes on as soon as its user says so after its automation server is back', async () => {
  const { reach, answer, run, startAgain } = await loseServer();
  const { question } = await reach('WAITING_USER');
  await startAgain();
  await answer(run, question?.interactionRef ?? '', 'CONTINUE');
  expect(await reach('WAITING_USER', 'FINISHED')).toMatchObject({ outcome: 'COMPLETED', errorCode: null });
});
