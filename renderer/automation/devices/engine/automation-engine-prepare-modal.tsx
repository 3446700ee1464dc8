import { Button, Group, Stack, Text } from '@mantine/core';
import { useRef } from 'react';
import { AppiumSetupError } from '../../../../shared/contracts/devices/appium-setup.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { AppModal } from '../../../core/controls/dialogs/app-modal.tsx';
import { holdSecondEnter } from '../../../core/controls/focus/hold-enter.ts';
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
  /** What keeps the engine from starting; absent where nobody has tried yet. */
  hindrance?: AppiumSetupError;
  onClose: () => void;
  onPrepared: () => void;
};

const missingEngine = new AppiumSetupError('INSTALL_REQUIRED');

/** Says what the automation engine lacks, and installs and starts it when the user agrees. */
export function AutomationEnginePrepareModal({
  opened,
  device,
  platform,
  purpose,
  hindrance = missingEngine,
  ...on
}: Props) {
  const { t } = useTranslation();
  const texts = enginePurposeTexts[purpose];
  const { prepare } = useAutomationEngine(opened, platform);
  const isRunning = useRef(false);

  const found = prepare.isIdle ? hindrance : prepare.error;
  const hasAgreed = prepare.variables?.allowInstall === true;
  const isMissing = found instanceof AppiumSetupError && found.code === 'INSTALL_REQUIRED';
  const failure = isMissing && !hasAgreed ? undefined : found;
  // Until Node.js is there and the port is free, nobody can install anything, and nobody has been asked to.
  const allowInstall = isMissing || hasAgreed;
  const isOffered = allowInstall && !failure;

  const run = () => {
    if (isRunning.current) return;
    isRunning.current = true;
    prepare.mutate(
      { platform, allowInstall },
      {
        onSuccess: on.onPrepared,
        onError: () => holdSecondEnter(),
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
      // What was shown stays while the dialog fades, and is out of date when it opens again.
      onExitTransitionEnd={prepare.reset}
      title={t(failure && hasAgreed ? 'common.error' : texts.title)}
      closeOnEscape={!prepare.isPending}
      closeOnClickOutside={!prepare.isPending}
      closeButtonProps={{ disabled: prepare.isPending }}
    >
      <Stack gap="sm">
        <Text size="sm" fw={600}>
          {t('appDiscovery.ui.appCheckDevice', { device })}
        </Text>
        <Text size="sm">{t(isOffered ? texts.help : 'discoveryEngine.needed')}</Text>
        <Text size="sm" role="status">
          {prepare.isPending && t('discoveryEngine.preparing')}
        </Text>
        {failure && <EngineFailure error={failure} platform={platform} purpose={purpose} />}
        <Group gap="xs" justify="flex-end">
          <Button variant="default" disabled={prepare.isPending} onClick={on.onClose}>
            {t('common.cancel')}
          </Button>
          {/* The second half of a double press must not agree to the installation that the first half leads to. */}
          <Button loading={prepare.isPending} onClick={({ detail }) => detail < 2 && run()}>
            {t(isOffered ? 'discoveryEngine.prepare' : 'common.retry')}
          </Button>
        </Group>
      </Stack>
    </AppModal>
  );
}
