import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { ANDROID_HELPER_PACKAGES } from '../../../../shared/contracts/devices/android-helpers.ts';
import type { Language } from '../../../../shared/contracts/primitives.ts';
import { translate } from '../../../core/errors/translate.ts';

export const ANDROID_HELPER_LABEL_KEYS = {
  'io.appium.settings': 'androidHelpers.settings',
  'io.appium.uiautomator2.server': 'androidHelpers.engine',
  'io.appium.uiautomator2.server.test': 'androidHelpers.engineCompanion',
} as const satisfies Record<(typeof ANDROID_HELPER_PACKAGES)[number], MessageKey>;

/** Names what was cleaned up: a helper app or a setting. One that is new to this page keeps its technical name. */
export function cleanedItemName(item: string, language: Language): string {
  const helperKey = (ANDROID_HELPER_LABEL_KEYS as Record<string, MessageKey | undefined>)[item];
  return translate(helperKey ?? `androidHelpers.item.${item}`, item, language);
}
