import type { Language } from '../../../shared/contracts/primitives.ts';

export const SUPPORTED_LANGUAGES: readonly Language[] = ['ko', 'en', 'ja'];

export const DEFAULT_LANGUAGE: Language = 'ko';

export function isSupportedLanguage(value: unknown): value is Language {
  return SUPPORTED_LANGUAGES.some((language) => language === value);
}
