import { useEffect, useState } from 'react';
import type { AppiumSetupError } from '../../../../shared/contracts/devices/appium-setup.ts';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import { AutomationEnginePrepareModal } from './automation-engine-prepare-modal.tsx';
import type { EnginePurpose } from './engine-purpose.ts';

/** The device that needs the engine. */
export type EngineUser = Pick<DeviceInfo, 'deviceId' | 'platform' | 'model'>;

type Request = {
  device: EngineUser;
  hindrance: AppiumSetupError;
  answer: (isPrepared: boolean) => void;
  isOpen: boolean;
};

/**
 * Asks the user for what the automation engine lacks to start for a device. The dialog has to be shown by the caller.
 */
export function useEngineInstallation(purpose: EnginePurpose) {
  const [request, setRequest] = useState<Request>();
  const settle = (isPrepared: boolean) => {
    request?.answer(isPrepared);
    // The dialog keeps its texts while it fades out.
    setRequest(request && { ...request, isOpen: false });
  };
  const answer = request?.answer;
  useEffect(
    () => () => {
      answer?.(false);
      setRequest((last) => (last?.answer === answer ? last && { ...last, isOpen: false } : last));
    },
    [answer],
  );
  return {
    /** Answers false when the signal fires first, or the dialog's screen is left. */
    installEngine: (device: EngineUser, hindrance: AppiumSetupError, signal?: AbortSignal) =>
      new Promise<boolean>((answer) => {
        const request = { device, hindrance, answer };
        setRequest({ ...request, isOpen: true });
        signal?.addEventListener('abort', () => {
          answer(false);
          setRequest({ ...request, isOpen: false });
        });
      }),
    installationDialog: request && (
      <AutomationEnginePrepareModal
        opened={request.isOpen}
        hindrance={request.hindrance}
        purpose={purpose}
        platform={request.device.platform}
        device={request.device.model ?? request.device.deviceId}
        onClose={() => settle(false)}
        onPrepared={() => settle(true)}
      />
    ),
  };
}
