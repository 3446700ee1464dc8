import { Alert, Button, Group, Progress, Stack, Text } from '@mantine/core';
import { useState } from 'react';
import type { UpdateStatus } from '../../../shared/contracts/channels/update-status.ts';
import { ActiveWorkerNotice } from '../../automation/devices/connection/active-worker-notice.tsx';
import { useWorkerState } from '../../automation/devices/connection/use-worker-state.ts';
import { AppModal } from '../../core/controls/dialogs/app-modal.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  info: UpdateStatus;
  onDownload: () => Promise<unknown>;
  onInstall: () => Promise<unknown>;
};

/** The window's update button, which shows only when a newer version is known, and its dialog. */
export function UpdateDialog({ info, onDownload, onInstall }: Props) {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  const [isActing, setIsActing] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);
  const { status, latestVersion, downloadPercent = 0 } = info;
  const isKnown = latestVersion !== undefined && status !== 'UP_TO_DATE';
  const isBusy = isActing || status === 'DOWNLOADING' || status === 'INSTALLING';
  const isReady = status === 'DOWNLOADED';
  const isManual = info.messageKey === 'desktopRelease.manualUpdates';

  const act = async (action: () => Promise<unknown>) => {
    setIsActing(true);
    setHasFailed(false);
    try {
      await action();
    } catch {
      setHasFailed(true);
    }
    setIsActing(false);
  };

  const open = () => {
    setIsOpen(true);
    if (status === 'AVAILABLE' && !isManual) void act(onDownload);
  };

  return (
    <>
      {isKnown && (
        <Button className="vostrel-desktop-update__open" variant="light" size="compact-xs" onClick={open}>
          {t(isManual ? 'desktopUpdate.title' : 'desktopUpdate.download')}
        </Button>
      )}
      <AppModal
        opened={isOpen}
        onClose={() => {
          if (!isBusy) setIsOpen(false);
        }}
        title={t('desktopUpdate.title')}
        closeButtonProps={{ disabled: isBusy }}
      >
        <Stack>
          <div>
            <Text size="sm">
              {t('desktopUpdate.current')}: {info.currentVersion}
            </Text>
            <Text size="sm">
              {t('desktopUpdate.latest')}: {latestVersion}
            </Text>
          </div>
          {status === 'DOWNLOADING' && (
            <Group gap="sm" wrap="nowrap">
              <Progress flex={1} value={downloadPercent} aria-label={t('desktopUpdate.download')} />
              <Text size="sm">{Math.floor(downloadPercent)}%</Text>
            </Group>
          )}
          {(hasFailed || status === 'ERROR') && (
            <Text size="sm" c="red" role="alert">
              {t('desktopUpdate.failed')}
            </Text>
          )}
          {info.messageKey && <Alert>{t(info.messageKey)}</Alert>}
          {isReady && info.messageKey === 'desktopRelease.updateDeferred' && <IdleWorkerNotice />}
          {status === 'INSTALLING' && <Text size="sm">{t('desktopUpdate.installing')}</Text>}
          {!isManual && (
            <Group justify="flex-end">
              <Button
                loading={isBusy}
                disabled={!isKnown}
                onClick={() => void act(isReady ? onInstall : onDownload)}
              >
                {t(isReady ? 'desktopUpdate.restart' : 'desktopUpdate.download')}
              </Button>
            </Group>
          )}
        </Stack>
      </AppModal>
    </>
  );
}

/** Test polling goes on until somebody stops it, so the update would wait for ever. A running test ends by itself. */
function IdleWorkerNotice() {
  const { state } = useWorkerState(true);
  return state.data?.status === 'polling' && <ActiveWorkerNotice />;
}
