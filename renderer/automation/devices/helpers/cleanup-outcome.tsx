import { Alert, Text } from '@mantine/core';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { HelperCleanupResult } from '../../../../shared/contracts/devices/android-helpers.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { cleanedItemName } from './helper-name.ts';

type RefusalCode = Extract<HelperCleanupResult, { ok: false }>['code'];

const refusalKeys: Partial<Record<RefusalCode, MessageKey>> = {
  BUSY: 'androidHelpers.cleanupBusy',
  CANCELLED: 'androidHelpers.cleanupCancelled',
  STORAGE_UNAVAILABLE: 'androidHelpers.cleanupStorage',
};

/** Tells what a clean-up did to the device, item by item. Without a result, the request itself has failed. */
export function CleanupOutcome({ result }: { result: HelperCleanupResult | undefined }) {
  const { t, language } = useTranslation();
  if (!result?.ok) {
    return (
      <Alert color="yellow" role="alert">
        {t((result && refusalKeys[result.code]) ?? 'androidHelpers.cleanupFailed')}
      </Alert>
    );
  }
  return (
    <output className="vostrel-desktop-android-helpers__results vostrel-android-helpers__results">
      {!result.baseline && <Text size="sm">{t('androidHelpers.noBaseline')}</Text>}
      {result.results.map(({ item, status }) => (
        <div key={item} className="vostrel-desktop-android-helpers__item vostrel-android-helpers__item">
          <Text size="sm">{cleanedItemName(item, language)}</Text>
          <Text size="sm" c={status === 'FAILED' ? 'red' : 'dimmed'}>
            {t(`androidHelpers.result.${status}`)}
          </Text>
        </div>
      ))}
    </output>
  );
}
