import { useDevices } from './use-devices.ts';
import { useDiagnostics } from './use-diagnostics.ts';

/** The phones that this computer sees and what it has for their automation, read again together. */
export function useComputer() {
  const { devices, hasFailed, ...deviceRead } = useDevices();
  const { diagnostics, ...diagnosticsRead } = useDiagnostics();
  return {
    devices,
    hasFailed,
    diagnostics,
    isFetching: deviceRead.isFetching || diagnosticsRead.isFetching,
    refreshDiagnostics: diagnosticsRead.refresh,
    refresh: () => {
      deviceRead.refresh();
      diagnosticsRead.refresh();
    },
  };
}
