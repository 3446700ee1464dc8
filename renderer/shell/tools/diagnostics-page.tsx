import { Alert, Button, Card, Text } from '@mantine/core';
import { DeviceInventoryIssues } from '../../automation/devices/engine/device-inventory-issues.tsx';
import { DiagnosticsPanel } from '../../automation/devices/engine/diagnostics-panel.tsx';
import { ConnectionGuideLink } from '../../automation/devices/guide/connection-guide.tsx';
import { PageHeading } from '../../core/controls/pages/page-heading.tsx';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useDevices } from '../computer/use-devices.ts';
import { useDiagnostics } from '../computer/use-diagnostics.ts';
import { DeviceTable } from './device-table.tsx';

/** What this computer has for the automation of phones, and which of them it sees. */
export function DiagnosticsPage() {
  const { t } = useTranslation();
  const { devices, hasFailed, ...deviceRead } = useDevices();
  const { diagnostics, ...diagnosticsRead } = useDiagnostics();

  const refresh = () => {
    deviceRead.refresh();
    diagnosticsRead.refresh();
  };

  return (
    <>
      <DeviceInventoryIssues issues={diagnostics?.inventoryErrors} />
      <PageHeading title={t('desktopDiagnostics.heading')} description={t('desktopDiagnostics.description')}>
        <Button
          variant="default"
          flex="none"
          loading={deviceRead.isFetching || diagnosticsRead.isFetching}
          onClick={refresh}
        >
          {t('desktopDiagnostics.refresh')}
        </Button>
      </PageHeading>
      <DiagnosticsPanel
        diagnostics={diagnostics}
        loading={diagnosticsRead.isFetching}
        onPrepared={diagnosticsRead.refresh}
      />
      <Card withBorder>
        <Text fw={600} mb="sm">
          {t('desktopDevices.inventoryTitle', { count: devices.length })}
        </Text>
        {hasFailed && <Alert color="red">{t('desktopDevices.refreshFailed')}</Alert>}
        {!hasFailed && devices.length === 0 && (
          <EmptyState title={t('designCapture.noDevice')} description={t('desktopFrame.devices.connect')} />
        )}
        {devices.length > 0 && <DeviceTable devices={devices} />}
        <ConnectionGuideLink devices={devices} />
      </Card>
    </>
  );
}
