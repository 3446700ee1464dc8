import type { Language } from '../../../shared/contracts/primitives.ts';
import { readStored, writeStored } from '../session/page-storage.ts';
import { DEFAULT_LANGUAGE, isSupportedLanguage } from './supported-language.ts';

export const LANGUAGE_STORAGE_KEY = 'vostrel-language';

export function getStoredLanguage(): Language {
  const stored = readStored(LANGUAGE_STORAGE_KEY);
  return isSupportedLanguage(stored) ? stored : DEFAULT_LANGUAGE;
}

export function storeLanguage(language: Language): void {
  writeStored(LANGUAGE_STORAGE_KEY, language);
}
