import { Button, Group, Text } from '@mantine/core';
import { DeviceConnectionPanel } from '../../automation/devices/connection/device-connection-panel.tsx';
import { IosSigningSettings } from '../../automation/devices/signing/ios-signing-settings.tsx';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { DesktopSettingsProps } from './desktop-settings-props.ts';

export function DeviceSettings(props: DesktopSettingsProps) {
  const { projectId, userSession, serverUrl, isOnline, devices } = props;
  const { userId } = userSession;
  const isMac = props.platform === 'darwin';
  return (
    <>
      <ConnectionCheck {...props} />
      <IosSigningSettings key={`${serverUrl} ${userId}`} enabled={isOnline} />
      <DeviceConnectionPanel
        projectId={projectId}
        userSession={userSession}
        serverUrl={serverUrl}
        isOnline={isOnline}
        devices={devices}
        onRefresh={props.onRefreshDevices}
        refreshFailed={props.deviceRefreshFailed}
        // Only a Mac can see iPhones.
        issues={props.inventoryErrors?.filter(({ platform }) => platform === 'android' || isMac)}
        onOpenWorkerRun={props.onOpenWorkerRun}
      />
    </>
  );
}

function ConnectionCheck({ pingResult, pingLatency, pinging, onPing, onOpenTools }: DesktopSettingsProps) {
  const { t, language } = useTranslation();
  return (
    <SettingsSection
      title={t('desktopSettings.devices')}
      description={t('desktopSettings.devicesDescription')}
    >
      <Group gap="xs">
        <Button variant="default" size="xs" onClick={onOpenTools}>
          {t('desktopShell.tools')}
        </Button>
        <Button variant="default" size="xs" loading={pinging} onClick={onPing}>
          {t('desktopSettings.checkConnection')}
        </Button>
      </Group>
      <Text size="sm" c="dimmed" role="status">
        {pingResult &&
          t('desktopSettings.connected', {
            latency: pingLatency ?? 0,
            time: new Date(pingResult.timestamp).toLocaleTimeString(language),
          })}
      </Text>
    </SettingsSection>
  );
}
