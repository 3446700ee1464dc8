import { Button, Card, Group, SimpleGrid, Text } from '@mantine/core';
import { DeviceInventoryIssues } from '../../automation/devices/engine/device-inventory-issues.tsx';
import { PageHeading } from '../../core/controls/pages/page-heading.tsx';
import { useComputer } from '../../core/data/computer/use-computer.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useShell } from '../place/use-shell.ts';

/** This computer's part in the user's tests, at a glance. */
export function OverviewPage() {
  const { t } = useTranslation();
  const { selectShellTab } = useShell();
  const { devices, diagnostics, ...computer } = useComputer();
  const connected = devices.filter(({ status }) => status !== 'OFFLINE' && status !== 'DISCONNECTED');

  return (
    <>
      <DeviceInventoryIssues issues={diagnostics?.inventoryErrors} />
      <PageHeading
        title={t('desktopFrame.overview.title')}
        description={t('desktopFrame.overview.description')}
      />
      <SimpleGrid cols={{ base: 1, sm: 3 }}>
        <Fact label={t('desktopFrame.overview.session')} value={t('desktopFrame.overview.signedIn')} />
        <Fact
          label={t('desktopDevices.connectedTitle')}
          value={t('desktopDevices.connectedCount', { count: connected.length })}
        />
        <Fact
          label={t('desktopFrame.overview.agent')}
          value={
            diagnostics
              ? t(`desktopWorker.status.${diagnostics.workerStatus}`)
              : t('desktopDevices.agentNotConnected')
          }
        />
      </SimpleGrid>
      <Card withBorder>
        <Text fw={600} mb="sm">
          {t('desktopFrame.overview.actions')}
        </Text>
        <Group gap="sm">
          <Button variant="default" onClick={() => selectShellTab('diagnostics')}>
            {t('desktopFrame.overview.openDiagnostics')}
          </Button>
          <Button variant="default" onClick={() => selectShellTab('execution')}>
            {t('desktopFrame.overview.openExecution')}
          </Button>
          <Button variant="default" loading={computer.isFetching} onClick={computer.refresh}>
            {t('desktopFrame.overview.refresh')}
          </Button>
        </Group>
      </Card>
    </>
  );
}

function Fact({ label, value }: { label: string; value: string }) {
  return (
    <Card withBorder>
      <Text size="sm" c="dimmed">
        {label}
      </Text>
      <Text size="lg" fw={600}>
        {value}
      </Text>
    </Card>
  );
}
