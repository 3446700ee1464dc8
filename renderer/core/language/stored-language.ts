import { DEFAULT_LANGUAGE, isSupportedLanguage, type Language } from './languages.ts';

export const LANGUAGE_STORAGE_KEY = 'vostrel-language';

/** The user's choice, or nothing while none was made that the pages speak. */
function readLanguageChoice(): Language | undefined {
  const stored = localStorage.getItem(LANGUAGE_STORAGE_KEY);
  return isSupportedLanguage(stored) ? stored : undefined;
}

export function getStoredLanguage(): Language {
  return readLanguageChoice() ?? DEFAULT_LANGUAGE;
}

export function storeLanguage(language: Language): void {
  localStorage.setItem(LANGUAGE_STORAGE_KEY, language);
}
