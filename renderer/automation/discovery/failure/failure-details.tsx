import { Stack, Text } from '@mantine/core';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { AppiumSetupError } from '../../../../shared/contracts/devices/appium-setup.ts';
import { DiscoveryContractError } from '../../../../shared/contracts/discovery/discovery-contract-error.ts';
import { DISCOVERY_ERRORS } from '../../../../shared/contracts/discovery/discovery-errors.ts';
import { DiscoveryErrorPath } from '../../../../shared/contracts/discovery/discovery-state.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { DiscoveryDiagnosticError } from '../../../core/data/discovery/discovery-bridge.ts';
import { describeApiError } from '../../../core/errors/describe-api-error.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { APPIUM_SETUP_MESSAGE_KEYS } from '../../devices/engine/appium-setup-messages.ts';
import { platformNames } from '../../devices/platform-names.ts';
import { DiscoveryDiagnosticEvent } from '../feed/discovery-diagnostic-event.tsx';
import { failureCode } from './failure-code.ts';

const helpKeys: Partial<Record<string, MessageKey>> = {
  INPUT_INVALID: 'appDiscovery.ui.errorInvalidStart',
  APPIUM_UNAVAILABLE: 'appDiscovery.ui.errorAppium',
  DEVICE_BUSY: 'appDiscovery.ui.errorDeviceBusy',
  PROTOCOL_UNSUPPORTED: 'appDiscovery.ui.errorProtocol',
};

/** What the user can do about a failure, and what support will ask for. */
export function FailureDetails({
  error,
  platform,
}: {
  error: unknown;
  platform: MobilePlatform | undefined;
}) {
  const { t, language } = useTranslation();
  const discoveryError = error instanceof DiscoveryContractError ? error : undefined;
  const engineError = error instanceof AppiumSetupError ? error : undefined;
  const code = discoveryError?.code ?? engineError?.code;
  const paths = discoveryError?.paths ?? [];
  const fields = DiscoveryErrorPath.options.filter((path) => paths.includes(path));
  const diagnostic = error instanceof DiscoveryDiagnosticError ? error.diagnostic : undefined;

  const reason = failureCode(error);
  const message = () => {
    if (engineError) return t(APPIUM_SETUP_MESSAGE_KEYS[engineError.code]);
    return reason ? t(DISCOVERY_ERRORS[reason]) : describeApiError(error, language).message;
  };
  const helpKey = helpKeys[reason ?? engineError?.code ?? ''];
  const help = fields.includes('serverCompatibility')
    ? 'appDiscovery.ui.errorServerUpdate'
    : (helpKey ?? 'appDiscovery.ui.errorRequestHelp');

  return (
    <Stack gap="xs" pt="xs" className="vostrel-app-discovery-panel__failure">
      <Text size="sm">{message()}</Text>
      <Text size="sm">{t(help)}</Text>
      {diagnostic && <DiscoveryDiagnosticEvent event={diagnostic} toldCode={code} />}
      {code && !diagnostic && (
        <Text size="sm" c="dimmed">
          {t('appDiscovery.ui.missingDiagnostic')}
        </Text>
      )}
      {engineError?.stage && (
        <Text size="sm">
          {t('discoveryEngine.failureStage', {
            stage: t(`discoveryEngine.stage.${engineError.stage}`, {
              platform: platformNames[platform ?? 'android'],
            }),
          })}
        </Text>
      )}
      {code && <Text size="sm">{t('appDiscovery.ui.errorCode', { code })}</Text>}
      {fields.length > 0 && (
        <Text size="sm">
          {t('appDiscovery.ui.errorFields', {
            fields: fields.map((path) => t(`appDiscovery.ui.errorField.${path}`)).join(', '),
          })}
        </Text>
      )}
    </Stack>
  );
}
