import { useEffect, useState } from 'react';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import { AutomationEnginePrepareModal } from './automation-engine-prepare-modal.tsx';
import type { EnginePurpose } from './engine-purpose.ts';

/** The device that needs the engine. */
export type EngineUser = Pick<DeviceInfo, 'deviceId' | 'platform' | 'model'>;

type Request = { device: EngineUser; answer: (isPrepared: boolean) => void; isOpen: boolean };

/** Asks the user to install the automation engine for a device. The dialog has to be shown by the caller. */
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
    installEngine: (device: EngineUser, signal?: AbortSignal) =>
      new Promise<boolean>((answer) => {
        setRequest({ device, answer, isOpen: true });
        signal?.addEventListener('abort', () => {
          answer(false);
          setRequest({ device, answer, isOpen: false });
        });
      }),
    installationDialog: request && (
      <AutomationEnginePrepareModal
        opened={request.isOpen}
        purpose={purpose}
        platform={request.device.platform}
        device={request.device.model ?? request.device.deviceId}
        onClose={() => settle(false)}
        onPrepared={() => settle(true)}
      />
    ),
  };
}
