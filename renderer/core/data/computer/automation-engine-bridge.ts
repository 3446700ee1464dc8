import {
  AppiumPrepareReply,
  type AppiumPrepareRequest,
  AppiumSetupError,
} from '../../../../shared/contracts/devices/appium-setup.ts';
import type { DiagnosticsReply } from '../../../../shared/contracts/devices/runner-diagnostics.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';

export const automationEngineBridge = {
  status: (platform?: MobilePlatform): Promise<DiagnosticsReply> =>
    getDesktopBridge().getDiagnostics(platform && { platform }),

  /** Starts the engine for a platform and installs what it misses, if that is allowed. Fails as `AppiumSetupError`. */
  prepare: async (request: AppiumPrepareRequest): Promise<void> => {
    const reply = await getDesktopBridge()
      .prepareAppium(request)
      .catch(() => undefined);
    const { data: answer } = AppiumPrepareReply.safeParse(reply);
    if (!answer) throw new AppiumSetupError('SETUP_FAILED');
    if (!answer.success) throw new AppiumSetupError(answer.code, answer.stage);
  },
};
