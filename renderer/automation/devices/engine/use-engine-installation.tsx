import { useState } from 'react';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import { AutomationEnginePrepareModal } from './automation-engine-prepare-modal.tsx';

type Request = { device: DeviceInfo; answer: (isPrepared: boolean) => void; isOpen: boolean };

/** Asks the user to install the automation engine for a device. The dialog has to be shown by the caller. */
export function useEngineInstallation() {
  const [request, setRequest] = useState<Request>();
  const settle = (isPrepared: boolean) => {
    request?.answer(isPrepared);
    // The dialog keeps its texts while it goes.
    setRequest(request && { ...request, isOpen: false });
  };
  return {
    installEngine: (device: DeviceInfo) =>
      new Promise<boolean>((answer) => setRequest({ device, answer, isOpen: true })),
    installationDialog: request && (
      <AutomationEnginePrepareModal
        opened={request.isOpen}
        platform={request.device.platform}
        device={request.device.model ?? request.device.deviceId}
        onClose={() => settle(false)}
        onPrepared={() => settle(true)}
      />
    ),
  };
}
