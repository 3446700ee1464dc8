/*
 * Lists the helper apps with a badge that tells whether each is installed. Apps that are not
 * installed keep their row, but show no version. The package name is both the row's key and the
 * way to its translated label.
 */
import { Badge, Text } from '@mantine/core';
import type { HelperInventory } from '../../../../shared/contracts/devices/android-helpers.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { ANDROID_HELPER_LABEL_KEYS } from './helper-name.ts';

export function HelperList({ helpers }: Pick<HelperInventory, 'helpers'>) {
  // The version falls back step by step: without a version name, a version code of 42 is shown as
  // 42, and with neither, a text says that the version is unknown.
  const { t } = useTranslation();
  return (
    <ul className="vostrel-desktop-android-helpers__list vostrel-android-helpers__list">
      {helpers.map(({ packageName, installed, versionName, versionCode }) => (
        <li key={packageName} className="vostrel-desktop-android-helpers__item vostrel-android-helpers__item">
          <div>
            <Text size="sm" fw={500}>
              {t(ANDROID_HELPER_LABEL_KEYS[packageName])}
            </Text>
            {installed && (
              <Text size="xs" c="dimmed">
                {t('androidHelpers.version', {
                  version: versionName ?? versionCode ?? t('androidHelpers.versionUnknown'),
                })}
              </Text>
            )}
          </div>
          <Badge variant="light" color={installed ? 'teal' : 'gray'}>
            {t(installed ? 'androidHelpers.installed' : 'androidHelpers.notInstalled')}
          </Badge>
        </li>
      ))}
    </ul>
  );
}
