import { Alert } from '@mantine/core';
import { IconAlertCircle } from '@tabler/icons-react';
import { useSyncExternalStore } from 'react';
import { useTranslation } from '../core/language/use-translation.ts';
import { getDesktopBridge } from '../core/transport/get-desktop-bridge.ts';

// Outlives a sign-out: what was not stopped then may still run.
let isUnconfirmed = false;

const followStops = (onChange: () => void) =>
  getDesktopBridge().onEmergencyStopEnded((isConfirmed) => {
    isUnconfirmed = !isConfirmed;
    onChange();
  });

/** Says that something may still run after the tray's emergency stop, until a later one succeeds. */
export function StopNotice({ className }: { className: string }) {
  const { t } = useTranslation();
  if (!useSyncExternalStore(followStops, () => isUnconfirmed)) return null;
  return (
    <Alert role="alert" className={className} color="red" icon={<IconAlertCircle aria-hidden />}>
      {t('desktopExecution.stopUnconfirmed')}
    </Alert>
  );
}
