import { Button, Group, Text } from '@mantine/core';
import type { WorkerTask } from '../../../shared/contracts/mobile-runs/mobile-run.ts';
import { DeviceConnectionPanel } from '../../automation/devices/connection/device-connection-panel.tsx';
import { IosSigningSettings } from '../../automation/devices/signing/ios-signing-settings.tsx';
import { useConnectionCheck } from '../../core/data/computer/use-connection-check.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  projectId: string;
  onOpenTools: () => void;
  onOpenWorkerRun: (task: WorkerTask) => void;
};

export function DeviceSettings({ projectId, onOpenTools, onOpenWorkerRun }: Props) {
  return (
    <>
      <ConnectionCheck onOpenTools={onOpenTools} />
      <IosSigningSettings />
      <DeviceConnectionPanel projectId={projectId} onOpenWorkerRun={onOpenWorkerRun} />
    </>
  );
}

function ConnectionCheck({ onOpenTools }: Pick<Props, 'onOpenTools'>) {
  const { t, language } = useTranslation();
  const { result, isChecking, check } = useConnectionCheck();
  return (
    <SettingsSection
      title={t('desktopSettings.devices')}
      description={t('desktopSettings.devicesDescription')}
    >
      <Group gap="xs">
        <Button variant="default" size="xs" onClick={onOpenTools}>
          {t('desktopShell.tools')}
        </Button>
        <Button variant="default" size="xs" loading={isChecking} onClick={check}>
          {t('desktopSettings.checkConnection')}
        </Button>
      </Group>
      <Text size="sm" c="dimmed" role="status">
        {result &&
          t(result.isReached ? 'desktopSettings.connected' : 'desktopSettings.notConnected', {
            latency: result.latency,
            time: new Date(result.timestamp).toLocaleTimeString(language),
          })}
      </Text>
    </SettingsSection>
  );
}
