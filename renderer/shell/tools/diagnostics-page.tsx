import { Alert, Button, Card, Text } from '@mantine/core';
import { DeviceInventoryIssues } from '../../automation/devices/engine/device-inventory-issues.tsx';
import { DiagnosticsPanel } from '../../automation/devices/engine/diagnostics-panel.tsx';
import { ConnectionGuideLink } from '../../automation/devices/guide/connection-guide.tsx';
import { PageHeading } from '../../core/controls/pages/page-heading.tsx';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import { useComputer } from '../../core/data/computer/use-computer.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DeviceTable } from './device-table.tsx';

/** What this computer has for the automation of phones, and which of them it sees. */
export function DiagnosticsPage() {
  const { t } = useTranslation();
  const { devices, diagnostics, hasFailed, ...computer } = useComputer();

  return (
    <>
      <DeviceInventoryIssues issues={diagnostics?.inventoryErrors} />
      <PageHeading title={t('desktopDiagnostics.heading')} description={t('desktopDiagnostics.description')}>
        <Button variant="default" flex="none" loading={computer.isFetching} onClick={computer.refresh}>
          {t('desktopDiagnostics.refresh')}
        </Button>
      </PageHeading>
      <DiagnosticsPanel
        diagnostics={diagnostics}
        loading={computer.isFetching}
        onPrepared={computer.refreshDiagnostics}
      />
      <Card withBorder>
        <Text fw={600} mb="sm">
          {t('desktopDevices.inventoryTitle', { count: devices.length })}
        </Text>
        {hasFailed && (
          <Alert role="alert" color="red">
            {t('desktopDevices.refreshFailed')}
          </Alert>
        )}
        {!hasFailed && devices.length === 0 && (
          <EmptyState title={t('deviceConnection.empty')} description={t('desktopFrame.devices.connect')} />
        )}
        {devices.length > 0 && <DeviceTable devices={devices} />}
        <ConnectionGuideLink devices={devices} />
      </Card>
    </>
  );
}
