import {
  VirtualDeviceStartErrorCode,
  type VirtualDeviceStartReply,
  VirtualDeviceStartRequest,
} from '../../../shared/contracts/devices/virtual-devices.ts';
import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { EnqueueOperation } from '../../core/activity/operation-queue.ts';
import type { AgentRegistry } from '../../core/agent/agent-registry.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { sendAgain } from '../../core/http/send-again.ts';
import type { DeviceBridge } from '../../devices/connected/device-bridge.ts';
import type { createMobileRunEngine } from '../../devices/mobile-run-engine.ts';
import type { VirtualDeviceManager } from '../../devices/virtual/virtual-device-manager.ts';

const reportingMs = 30_000;

export type VirtualDeviceStartOptions = {
  activity: HostActivity;
  enqueue: EnqueueOperation;
  auth: Pick<DesktopAuth, 'getSession' | 'getServerUrl'>;
  deviceBridge: Pick<DeviceBridge, 'listDevices'>;
  virtualDevices: Pick<VirtualDeviceManager, 'start'>;
  agentRegistry: Pick<AgentRegistry, 'reportDeviceInventory'>;
  noteVirtualDevice: ReturnType<typeof createMobileRunEngine>['noteVirtualDevice'];
};

/** Boots a virtual device for the user who asked; a boot takes minutes, in which he may have left. */
export async function startVirtualDevice(
  options: VirtualDeviceStartOptions,
  argument: unknown,
): Promise<VirtualDeviceStartReply> {
  const { activity, agentRegistry, auth, deviceBridge, enqueue, noteVirtualDevice, virtualDevices } = options;
  const request = VirtualDeviceStartRequest.safeParse(argument);
  if (!request.success) return { success: false, code: 'DEVICE_NOT_FOUND' };
  const { id, serverUrl, userId } = request.data;
  const generation = activity.sessionGeneration;

  async function assertSession(): Promise<void> {
    const session = await auth.getSession();
    const isSame =
      !activity.isBusy &&
      activity.sessionGeneration === generation &&
      session?.userId === userId &&
      auth.getServerUrl() === serverUrl;
    if (!isSame) throw new Error('SESSION_CHANGED');
  }

  /** Stands in line anew for each attempt, so that a sign-out doesn't wait for the pauses between them. */
  const report = () =>
    enqueue(async () => {
      await assertSession();
      await agentRegistry.reportDeviceInventory(await deviceBridge.listDevices());
    });

  try {
    await assertSession();
    const device = await virtualDevices.start(id, assertSession);
    noteVirtualDevice(id, device);
    // A run can only be queued for a device that the service knows, but the device runs in any case.
    await sendAgain(timeLimit(reportingMs), report, () => activity.sessionGeneration === generation).catch(
      () => {},
    );
    await enqueue(assertSession);
    return { success: true, device };
  } catch (error) {
    const code = VirtualDeviceStartErrorCode.safeParse(error instanceof Error ? error.message : undefined);
    return { success: false, code: code.success ? code.data : 'BOOT_FAILED' };
  }
}
