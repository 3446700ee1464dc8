import { Button, Group, Stack, Text } from '@mantine/core';
import { useRef } from 'react';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { AppModal } from '../../../core/controls/dialogs/app-modal.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { EngineFailure } from './engine-failure.tsx';
import { useAutomationEngine } from './use-automation-engine.ts';

type Props = {
  opened: boolean;
  /** The name of the device that waits for the engine. */
  device: string;
  platform: MobilePlatform;
  onClose: () => void;
  onPrepared: () => void;
};

/** Explains the automation engine, and installs and starts it when the user agrees. */
export function AutomationEnginePrepareModal({ opened, device, platform, onClose, onPrepared }: Props) {
  const { t } = useTranslation();
  const { prepare } = useAutomationEngine(opened, platform);
  const isRunning = useRef(false);

  const run = () => {
    if (isRunning.current) return;
    isRunning.current = true;
    prepare.mutate(
      { platform },
      {
        onSuccess: onPrepared,
        onSettled: () => {
          isRunning.current = false;
        },
      },
    );
  };

  return (
    <AppModal
      opened={opened}
      onClose={() => !prepare.isPending && onClose()}
      title={t(prepare.isError ? 'common.error' : 'discoveryEngine.title')}
      closeOnEscape={!prepare.isPending}
      closeOnClickOutside={!prepare.isPending}
      closeButtonProps={{ disabled: prepare.isPending }}
    >
      <Stack gap="sm">
        <Text size="sm" fw={600}>
          {t('appDiscovery.ui.appCheckDevice', { device })}
        </Text>
        <Text size="sm">{t('discoveryEngine.help')}</Text>
        <Text size="sm" role="status">
          {prepare.isPending && t('discoveryEngine.preparing')}
        </Text>
        {prepare.isError && <EngineFailure error={prepare.error} platform={platform} />}
        <Group gap="xs" justify="flex-end">
          <Button variant="default" disabled={prepare.isPending} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button loading={prepare.isPending} onClick={run}>
            {t(prepare.isError ? 'common.retry' : 'discoveryEngine.prepare')}
          </Button>
        </Group>
      </Stack>
    </AppModal>
  );
}
