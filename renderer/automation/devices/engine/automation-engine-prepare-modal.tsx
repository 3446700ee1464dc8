import { Button, Group, Stack, Text } from '@mantine/core';
import { useRef } from 'react';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { AppModal } from '../../../core/controls/dialogs/app-modal.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { EngineFailure } from './engine-failure.tsx';
import { type EnginePurpose, enginePurposeTexts } from './engine-purpose.ts';
import { useAutomationEngine } from './use-automation-engine.ts';

type Props = {
  opened: boolean;
  /** The name of the device that waits for the engine. */
  device: string;
  platform: MobilePlatform;
  purpose: EnginePurpose;
  onClose: () => void;
  onPrepared: () => void;
};

/** Explains the automation engine, and installs and starts it when the user agrees. */
export function AutomationEnginePrepareModal({ opened, device, platform, purpose, ...on }: Props) {
  const { t } = useTranslation();
  const texts = enginePurposeTexts[purpose];
  const { prepare } = useAutomationEngine(opened, platform);
  const isRunning = useRef(false);

  const run = () => {
    if (isRunning.current) return;
    isRunning.current = true;
    prepare.mutate(
      { platform },
      {
        onSuccess: on.onPrepared,
        onSettled: () => {
          isRunning.current = false;
        },
      },
    );
  };

  return (
    <AppModal
      opened={opened}
      onClose={() => !prepare.isPending && on.onClose()}
      title={t(prepare.isError ? 'common.error' : texts.title)}
      closeOnEscape={!prepare.isPending}
      closeOnClickOutside={!prepare.isPending}
      closeButtonProps={{ disabled: prepare.isPending }}
    >
      <Stack gap="sm">
        <Text size="sm" fw={600}>
          {t('appDiscovery.ui.appCheckDevice', { device })}
        </Text>
        <Text size="sm">{t(texts.help)}</Text>
        <Text size="sm" role="status">
          {prepare.isPending && t('discoveryEngine.preparing')}
        </Text>
        {prepare.isError && <EngineFailure error={prepare.error} platform={platform} purpose={purpose} />}
        <Group gap="xs" justify="flex-end">
          <Button variant="default" disabled={prepare.isPending} onClick={on.onClose}>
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
