import { catalogs, type MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { SUPPORTED_LANGUAGES } from '../../../shared/contracts/languages.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';

export type LocalizedText = (key: MessageKey) => string;

/** The language of native texts, from a locale such as "ko-KR"; English stands in for all others. */
export function languageOfLocale(locale: string): Language {
  const [language] = locale.split('-');
  return SUPPORTED_LANGUAGES.find((supported) => supported === language) ?? 'en';
}

/** Looks texts up in the operating system's language, which is asked for each time as it may change. */
export function createLocalizedText(readLocale: () => string): LocalizedText {
  return (key) => catalogs[key][languageOfLocale(readLocale())];
}
