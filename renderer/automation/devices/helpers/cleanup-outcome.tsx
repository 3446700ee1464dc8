/*
 * Shows how a clean-up ended and announces it as well. A refused or failed request becomes a
 * single alert, while a completed one becomes a row for each item, preceded by a notice if there
 * was no baseline. The same translated names and outcomes feed both the rows and the announcement.
 */
import { Alert, Text } from '@mantine/core';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { HelperCleanupResult } from '../../../../shared/contracts/devices/android-helpers.ts';
import { useAnnouncement } from '../../../core/controls/news/use-announcement.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { cleanedItemName } from './helper-name.ts';

type RefusalCode = Extract<HelperCleanupResult, { ok: false }>['code'];

/**
 * Codes without an entry fall back to the general failure text, as does a request that brought no
 * result.
 */
const refusalKeys: Partial<Record<RefusalCode, MessageKey>> = {
  BUSY: 'androidHelpers.cleanupBusy',
  CANCELLED: 'androidHelpers.cleanupCancelled',
  STORAGE_UNAVAILABLE: 'androidHelpers.cleanupStorage',
};

type Props = {
  /**
   * True after success and after an error, so a missing result can be told from a clean-up that is
   * still running.
   */
  hasEnded: boolean;
  /** Absent when the request itself has failed. */
  result: HelperCleanupResult | undefined;
};

/** Tells what a clean-up did to the device, item by item. */
export function CleanupOutcome({ hasEnded, result }: Props) {
  const { t, language } = useTranslation();
  const notice = result?.ok && !result.baseline ? t('androidHelpers.noBaseline') : undefined;
  const cleaned = (result?.ok ? result.results : []).map(({ item, status }) => ({
    item,
    status,
    name: cleanedItemName(item, language),
    outcome: t(`androidHelpers.result.${status}`),
  }));
  // Without a notice, two items read as "name: outcome, name: outcome".
  const news = [notice, ...cleaned.map(({ name, outcome }) => `${name}: ${outcome}`)].filter(Boolean);
  // As a hook, it has to run before the early returns below. A refusal leaves the list empty, so
  // undefined is passed and the alert speaks for itself.
  useAnnouncement(news.join(', ') || undefined);
  if (!hasEnded) return null;
  // Covers both a missing result and a refusal; only the latter has a code to look up.
  if (!result?.ok) {
    return (
      <Alert color="yellow" role="alert">
        {t((result && refusalKeys[result.code]) ?? 'androidHelpers.cleanupFailed')}
      </Alert>
    );
  }
  return (
    <div className="vostrel-desktop-android-helpers__results vostrel-android-helpers__results">
      {notice && <Text size="sm">{notice}</Text>}
      {cleaned.map(({ item, status, name, outcome }) => (
        <div key={item} className="vostrel-desktop-android-helpers__item vostrel-android-helpers__item">
          <Text size="sm">{name}</Text>
          <Text size="sm" c={status === 'FAILED' ? 'red' : 'dimmed'}>
            {outcome}
          </Text>
        </div>
      ))}
    </div>
  );
}
