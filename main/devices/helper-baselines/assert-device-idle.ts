import { z } from 'zod';
import { boundedText } from '../../../shared/contracts/primitives.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { DeviceBridge } from '../connected/device-bridge.ts';

type DeviceIdleOptions = {
  /** Whether this application works with any device, or is about to change hands or quit. */
  isBusy: () => boolean;
  deviceBridge: Pick<DeviceBridge, 'getDeviceSessionStates'>;
  requestApi: DesktopAuth['requestApi'];
};

const ServerDevices = z.object({
  data: z
    .array(
      z.object({
        deviceKey: boundedText(200),
        platform: z.enum(['ANDROID', 'IOS']),
        status: z.enum(['READY', 'BUSY', 'DISCONNECTED', 'UNAUTHORIZED']),
        activeAttemptId: z.string().nullable(),
      }),
    )
    .max(500),
});

const busy = () => new Error('BUSY');

/** Fails unless neither this application, nor another program here, nor the server uses the Android device. */
export async function assertDeviceIdle(
  { deviceBridge, isBusy, requestApi }: DeviceIdleOptions,
  deviceId: string,
  signal: AbortSignal,
): Promise<void> {
  function assertNotBusy(): void {
    signal.throwIfAborted();
    if (isBusy()) throw busy();
  }
  assertNotBusy();
  const states = (await raceAbort(signal, () => deviceBridge.getDeviceSessionStates())).filter(
    (state) => state.platform === 'android' && state.deviceId === deviceId,
  );
  // A state that is not known may be a session.
  if (states.length !== 1 || states[0]?.state !== 'DISCONNECTED') throw busy();
  assertNotBusy();
  await assertServerDeviceIdle(deviceId, requestApi, signal);
  assertNotBusy();
}

export async function assertServerDeviceIdle(
  deviceId: string,
  requestApi: DeviceIdleOptions['requestApi'],
  signal: AbortSignal,
): Promise<void> {
  const request = { path: '/api/mobile-automation/agents/devices', method: 'GET' } as const;
  const { data, status } = await raceAbort(signal, () => requestApi(request));
  const devices = (ServerDevices.safeParse(data).data?.data ?? []).filter(
    ({ deviceKey, platform }) => deviceKey === deviceId && platform === 'ANDROID',
  );
  const isIdle =
    status === 200 &&
    devices.length > 0 &&
    devices.every((device) => device.status === 'READY' && device.activeAttemptId === null);
  if (!isIdle) throw busy();
}
