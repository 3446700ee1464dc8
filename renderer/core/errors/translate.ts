import type { Language } from '../../../shared/contracts/primitives.ts';
import { isMessageKey, lookupMessage } from '../language/dictionaries.ts';
import { getStoredLanguage } from '../language/stored-language.ts';

/** The text of a key for code outside the screens. The key may come from the service and be unknown to this build. */
export function translate(
  key: string | undefined,
  fallback: string,
  language: Language = getStoredLanguage(),
): string {
  return key && isMessageKey(key) ? lookupMessage(language, key) : fallback;
}
