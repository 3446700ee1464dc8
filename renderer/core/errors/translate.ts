import type { Language } from '../../../shared/contracts/primitives.ts';
import { isMessageKey, lookupMessage } from '../language/dictionaries.ts';
import { getStoredLanguage } from '../language/stored-language.ts';

/** Text of a key outside a screen, also of a key that the service sent and this build may not know. */
export function translate(
  key: string | undefined,
  fallback: string,
  language: Language = getStoredLanguage(),
): string {
  return key && isMessageKey(key) ? lookupMessage(language, key) : fallback;
}
