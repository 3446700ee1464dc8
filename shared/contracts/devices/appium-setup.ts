import { z } from 'zod';
import { MobilePlatform } from '../primitives.ts';

/** Makes the automation engine ready for a platform. */
export const AppiumPrepareRequest = z.strictObject({
  platform: MobilePlatform,
  /** Whether missing parts may be installed; they may when this is absent. */
  allowInstall: z.boolean().optional(),
});
export type AppiumPrepareRequest = z.infer<typeof AppiumPrepareRequest>;

/** The steps of the preparation, in their order. */
export const AppiumSetupStage = z.enum(['RUNTIME', 'ENGINE', 'DRIVER', 'START']);
export type AppiumSetupStage = z.infer<typeof AppiumSetupStage>;

export const AppiumSetupCode = z.enum([
  'INSTALL_REQUIRED',
  'DRIVER_CHECK_FAILED',
  'NODE_REQUIRED',
  'NODE_UNSUPPORTED',
  'NPM_REQUIRED',
  'NPM_UNSUPPORTED',
  'NETWORK_UNAVAILABLE',
  'PERMISSION_DENIED',
  'PORT_IN_USE',
  'SETUP_TIMEOUT',
  'ENGINE_INSTALL_FAILED',
  'DRIVER_INSTALL_FAILED',
  'START_FAILED',
  'PLATFORM_UNSUPPORTED',
  'ENGINE_RESTART_REQUIRED',
  'BUSY',
  'SESSION_CHANGED',
  'SETUP_FAILED',
]);
export type AppiumSetupCode = z.infer<typeof AppiumSetupCode>;

export const AppiumPrepareReply = z.discriminatedUnion('success', [
  z.strictObject({ success: z.literal(true) }),
  z.strictObject({ success: z.literal(false), code: AppiumSetupCode, stage: AppiumSetupStage.optional() }),
]);
export type AppiumPrepareReply = z.infer<typeof AppiumPrepareReply>;

/** The preparation failed; `stage` tells at which step, when it had begun. */
export class AppiumSetupError extends Error {
  override readonly name = 'AppiumSetupError';
  readonly code: AppiumSetupCode;
  readonly stage: AppiumSetupStage | undefined;

  constructor(code: AppiumSetupCode, stage?: AppiumSetupStage, options?: ErrorOptions) {
    super(code, options);
    this.code = code;
    this.stage = stage;
  }
}
