import { SUPPORTED_LANGUAGES } from '../../../shared/contracts/languages.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';

export const DEFAULT_LANGUAGE: Language = 'ko';

export function isSupportedLanguage(value: unknown): value is Language {
  return SUPPORTED_LANGUAGES.some((language) => language === value);
}
