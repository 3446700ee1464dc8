import { Button, Group, Stack, Text } from '@mantine/core';
import { type FormEvent, useState } from 'react';
import { executionTargetFor } from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { AppModal } from '../../core/controls/dialogs/app-modal.tsx';
import { PlatformSelect } from '../../core/controls/platforms/platform-select.tsx';
import { platforms } from '../../core/controls/platforms/platforms.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { useDevices } from '../../core/data/computer/use-devices.ts';
import type { TestPlatform } from '../../core/data/milestones/milestone-records.ts';
import { useProject } from '../../core/data/projects/projects.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { platformNames } from '../devices/platform-names.ts';
import { DesktopDeviceSelect } from '../devices/select/desktop-device-select.tsx';
import { OtherWayOn } from './other-way-on.tsx';
import { useFadingDialog } from './use-fading-dialog.ts';
import { type RunPart, useMissingParts } from './use-missing-parts.ts';
import { WayOn } from './way-on.tsx';

type Props = {
  projectId: string;
  testCaseId: string;
  /** Leads to where the user can add what the test case lacks. */
  onOpenMissing: (part: RunPart) => void;
  onClose: () => void;
  onRun: (deviceKey: string) => void;
};

/** Asks on which device a test case shall run. */
export function TestCaseRunDevicePicker({ projectId, testCaseId, onClose, ...on }: Props) {
  const isOnline = useOnlineStatus();
  const { devices } = useDevices();
  const { t } = useTranslation();
  const { close, dialog } = useFadingDialog(onClose);
  const project = useProject(projectId);
  const [missing, otherwise] = useMissingParts(project.data, testCaseId);
  const [platform, setPlatform] = useState<TestPlatform | null>(null);
  const [deviceId, setDeviceId] = useState<string | null>(null);

  const hasTarget = (name: TestPlatform) =>
    project.data !== undefined && executionTargetFor(project.data, name) !== null;
  const isReadable = isOnline && project.isSuccess;
  const offered = devices.filter(
    (device) =>
      isReadable &&
      platform &&
      hasTarget(platform) &&
      device.status === 'READY' &&
      device.platform.toUpperCase() === platform,
  );
  const device = offered.find((candidate) => candidate.deviceId === deviceId);
  const isGone = deviceId !== null && isReadable && !device;

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isOnline && device) on.onRun(device.deviceId);
  };

  if (missing) {
    return (
      <AppModal {...dialog} title={t('testcases.detail.run')}>
        <WayOn
          reason={t(`desktopRun.missing.${missing}`)}
          label={t(`desktopRun.openMissing.${missing}`)}
          onOpen={() => on.onOpenMissing(missing)}
          onCancel={close}
        >
          {otherwise && <OtherWayOn part={otherwise} onOpen={on.onOpenMissing} />}
        </WayOn>
      </AppModal>
    );
  }
  return (
    <AppModal {...dialog} title={t('desktopRun.chooseDeviceTitle')}>
      <form noValidate onSubmit={submit}>
        <Stack>
          <Text size="sm">{t('desktopRun.chooseDeviceHelp')}</Text>
          <QueryStateView query={project} enabled={isOnline} centered={false} />
          <div>
            <PlatformSelect
              data-autofocus
              value={platform}
              onChange={(picked) => {
                setPlatform(picked);
                setDeviceId(null);
              }}
              disabledPlatforms={platforms.filter((name) => !hasTarget(name))}
              disabled={!isOnline || project.isError}
            />
            <Text size="xs" c="dimmed" mt={4}>
              {t(platform === 'WEB' ? 'executionTargets.webNotice' : 'executionTargets.missing')}
            </Text>
          </div>
          {platform === 'WEB' && <OtherWayOn part="runner" onOpen={on.onOpenMissing} />}
          <DesktopDeviceSelect
            contextKey={`${projectId}:test-case-run`}
            platform={platform === 'IOS' ? 'ios' : 'android'}
            label={t('desktopRun.device')}
            placeholder={t(
              offered.length > 0 || !platform
                ? 'desktopRun.chooseDeviceTitle'
                : 'desktopRun.noConnectedDevice',
            )}
            data={offered.map(({ model, ...known }) => ({
              value: known.deviceId,
              label: `${model ?? known.deviceId} (${platformNames[known.platform]}, ${known.deviceId})`,
              deviceId: known.deviceId,
              platform: known.platform,
              isRealDevice: known.isRealDevice,
            }))}
            value={deviceId}
            onChange={setDeviceId}
            disabled={!isReadable || !platform || platform === 'WEB'}
            error={isGone && t('desktopRun.deviceUnavailable')}
          />
          <Group justify="flex-end" gap="xs">
            <Button variant="default" onClick={close}>
              {t('common.cancel')}
            </Button>
            <Button type="submit" disabled={!isOnline || !device}>
              {t('testcases.detail.run')}
            </Button>
          </Group>
        </Stack>
      </form>
    </AppModal>
  );
}
