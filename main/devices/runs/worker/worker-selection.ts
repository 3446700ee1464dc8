import { z } from 'zod';
import { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { DeviceId } from '../../webdriver/device-binding.ts';

/** The device that the worker takes runs for. */
export const WorkerSelection = z.strictObject({ deviceId: DeviceId, platform: MobilePlatform });
export type WorkerSelection = z.infer<typeof WorkerSelection>;
