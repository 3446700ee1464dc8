import { Button, Group, Loader, Stack, Text } from '@mantine/core';
import { type FormEvent, useState } from 'react';
import type { DiscoveryPlatform } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { executionTargetFor } from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { PlatformSelect } from '../../core/controls/platforms/platform-select.tsx';
import { platforms } from '../../core/controls/platforms/platforms.tsx';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useDevices } from '../../core/data/computer/use-devices.ts';
import { useProject } from '../../core/data/projects/projects.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { ActiveWorkerNotice } from '../devices/connection/active-worker-notice.tsx';
import { platformNames } from '../devices/platform-names.ts';
import { DesktopDeviceSelect } from '../devices/select/desktop-device-select.tsx';
import type { CaptureChoice } from './start-capture.ts';
import { StartFailure } from './start-failure.tsx';
import { useFirstFocus } from './use-first-focus.ts';

const mobilePlatforms = ['ANDROID', 'IOS'] as const;
const devicePlatforms = { ANDROID: 'android', IOS: 'ios' } as const;

export type ChosenDevice = { platform?: DiscoveryPlatform; deviceId: string | null };

type Props = {
  projectId: string;
  chosen: ChosenDevice;
  onChoose: (chosen: ChosenDevice) => void;
  isStarting: boolean;
  failure: unknown;
  cancelLabel: string;
  onCancel: () => void;
  onStart: (choice: CaptureChoice) => void;
};

/** Chooses where the project's app is to be opened. */
export function DeviceChoiceForm({ projectId, chosen, isStarting, ...props }: Props) {
  const isOnline = useOnlineStatus();
  const { devices } = useDevices();
  const { t } = useTranslation();
  const view = useFirstFocus<HTMLFormElement>();
  const project = useProject(projectId);
  const [isMissing, setIsMissing] = useState(false);

  const targetOf = (name: string) => (project.data ? executionTargetFor(project.data, name) : null);
  const targeted = mobilePlatforms.filter(targetOf);
  const platform = chosen.platform ?? (targeted.length === 1 ? targeted[0] : undefined);
  const appId = platform ? targetOf(platform) : null;
  const ready = devices.filter(
    (device) => device.status === 'READY' && platform && device.platform === devicePlatforms[platform],
  );
  const device = ready.find(({ deviceId }) => deviceId === chosen.deviceId);
  const isIdle = isOnline && !isStarting;

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!isIdle || !platform) return;
    setIsMissing(!device);
    if (device) props.onStart({ projectId, platform, device, appId });
  };

  return (
    <form ref={view} noValidate onSubmit={submit} className="vostrel-desktop-design-capture__choice">
      <Stack>
        <Text size="sm">{t('designCapture.selectDescription')}</Text>
        {project.isError && (
          <WorkspaceStateView
            error={project.error}
            retry={() => void project.refetch()}
            isRetrying={project.isFetching}
            centered={false}
          />
        )}
        <div>
          <PlatformSelect
            data-autofocus
            value={platform ?? null}
            onChange={(picked) => picked !== 'WEB' && props.onChoose({ platform: picked, deviceId: null })}
            disabledPlatforms={platforms.filter((name) => name === 'WEB' || !targetOf(name))}
            disabled={!isIdle || project.isError}
          />
          <Text
            size="xs"
            mt={4}
            c={appId ? undefined : 'dimmed'}
            className="vostrel-desktop-design-capture__target"
          >
            {project.data &&
              (appId ? t('designCapture.targetApp', { app: appId }) : t('executionTargets.missing'))}
          </Text>
        </div>
        <DesktopDeviceSelect
          contextKey={`${projectId}:design-capture`}
          platform={platform && devicePlatforms[platform]}
          label={t('designCapture.device')}
          placeholder={t(
            ready.length > 0 || !platform ? 'designCapture.chooseDevice' : 'designCapture.noDevice',
          )}
          data={ready.map(({ deviceId, model, ...known }) => ({
            value: deviceId,
            label: `${model ?? deviceId} (${platformNames[known.platform]}, ${deviceId})`,
            deviceId,
            platform: known.platform,
            isRealDevice: known.isRealDevice,
          }))}
          value={chosen.deviceId}
          onChange={(deviceId) => {
            setIsMissing(false);
            props.onChoose({ platform, deviceId });
          }}
          disabled={!isIdle || !appId}
          error={isMissing && t('desktopRun.deviceUnavailable')}
        />
        {props.failure !== undefined && (
          <>
            <StartFailure error={props.failure} />
            <ActiveWorkerNotice />
          </>
        )}
        <Group justify="space-between">
          <Group gap="xs" role="status">
            {isStarting && (
              <>
                <Loader size="xs" aria-hidden />
                <Text size="sm">{t('designCapture.starting')}</Text>
              </>
            )}
          </Group>
          <Group gap="xs">
            <Button variant="default" onClick={props.onCancel}>
              {props.cancelLabel}
            </Button>
            <Button type="submit" loading={isStarting} disabled={!isOnline || !appId || !device}>
              {t('designCapture.start')}
            </Button>
          </Group>
        </Group>
      </Stack>
    </form>
  );
}
