/*
 * Gathers what is known about the device tools into one record: the adb version, the automation
 * server's status and the device inventory. The first two are probed side by side, and the
 * inventory is read once both have answered. A failing adb does not fail the whole call but shows
 * up in the record, whereas a rejected inventory read does.
 */
import type { RunnerDiagnostics } from '../../../shared/contracts/devices/runner-diagnostics.ts';
import { type InventorySnapshot, toInventoryError } from './read-inventory.ts';
import { readServerStatus } from './read-server-status.ts';

const statusMs = 1000;

type Sources = {
  readAdbVersion: () => Promise<string>;
  automationServer: string;
  getInventorySnapshot: () => Promise<InventorySnapshot>;
  agentStatus: RunnerDiagnostics['agentStatus'];
};

/** Finds out what of the device tools works on this computer. */
export async function readRunnerDiagnostics(sources: Sources): Promise<RunnerDiagnostics> {
  // With allSettled, a rejected adb probe arrives as a value, so it cannot make the outer
  // Promise.all throw away the server's answer.
  const [[adb], server] = await Promise.all([
    Promise.allSettled([sources.readAdbVersion()]),
    readServerStatus(sources.automationServer, { timeoutMs: statusMs }),
  ]);
  const { devices, errors } = await sources.getInventorySnapshot();
  // The push below changes this copy, not the snapshot's own array.
  const inventoryErrors = [...errors];
  // The adb failure is added only where the inventory reports no Android error yet, so one cause
  // is not listed twice.
  if (adb.status === 'rejected' && !errors.some(({ platform }) => platform === 'android'))
    inventoryErrors.push(toInventoryError('android', adb.reason));
  return {
    nodeVersion: process.version,
    platform: process.platform,
    adbAvailable: adb.status === 'fulfilled',
    ...(adb.status === 'fulfilled' && { adbVersion: adb.value }),
    appiumRunning: server.isReady,
    ...(server.version !== undefined && { appiumVersion: server.version }),
    devicesConnectedCount: devices.filter(({ status }) => status !== 'OFFLINE' && status !== 'DISCONNECTED')
      .length,
    inventoryErrors,
    agentStatus: sources.agentStatus,
  };
}
