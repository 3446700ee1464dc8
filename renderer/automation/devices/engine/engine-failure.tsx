import { Alert, Text } from '@mantine/core';
import { AppiumSetupError } from '../../../../shared/contracts/devices/appium-setup.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { platformNames } from '../platform-names.ts';
import { APPIUM_SETUP_MESSAGE_KEYS } from './appium-setup-messages.ts';
import { type EnginePurpose, enginePurposeTexts } from './engine-purpose.ts';

type Props = { error: unknown; platform: MobilePlatform; purpose: EnginePurpose };

/** Says why the engine is not ready, what to do, and what support will ask for. */
export function EngineFailure({ error, platform, purpose }: Props) {
  const { t } = useTranslation();
  const { code, stage } = error instanceof AppiumSetupError ? error : new AppiumSetupError('SETUP_FAILED');
  return (
    <Alert color="red" role="alert">
      <Text size="sm">{t(APPIUM_SETUP_MESSAGE_KEYS[code])}</Text>
      <Text size="sm" mt="xs">
        {t(enginePurposeTexts[purpose].notStarted)}
      </Text>
      {stage && (
        <Text size="sm" mt="xs">
          {t('discoveryEngine.failureStage', {
            stage: t(`discoveryEngine.stage.${stage}`, { platform: platformNames[platform] }),
          })}
        </Text>
      )}
      <Text size="sm">{t('discoveryEngine.failureCode', { code })}</Text>
    </Alert>
  );
}
