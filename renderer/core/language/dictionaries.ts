import koTranslations from 'virtual:dictionary/ko';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';

export type Dictionary = Readonly<Record<MessageKey, string>>;

const registry: Partial<Record<Language, Dictionary>> = { ko: koTranslations };
const loading = new Map<Language, Promise<Dictionary>>();

const chunks = {
  ko: async () => ({ default: koTranslations }),
  en: () => import('virtual:dictionary/en'),
  ja: () => import('virtual:dictionary/ja'),
} satisfies Record<Language, () => Promise<{ default: Dictionary }>>;

export function isLoaded(language: Language): boolean {
  return registry[language] !== undefined;
}

/** Loads a language once, however many ask for it; a failed load may be tried again. */
export async function loadCatalog(language: Language): Promise<Dictionary> {
  return registry[language] ?? loading.get(language) ?? startLoading(language);
}

function startLoading(language: Language): Promise<Dictionary> {
  const load = chunks[language]()
    .then((chunk) => {
      registry[language] = chunk.default;
      return chunk.default;
    })
    .finally(() => loading.delete(language));
  loading.set(language, load);
  return load;
}

/** True for every key that the application has a text for; narrows keys that come from the service. */
export function isMessageKey(key: string): key is MessageKey {
  return Object.hasOwn(koTranslations, key);
}

/**
 * Falls back to Korean key by key, also while the language is still on its way. Keys made of codes that a newer service
 * or a model has thought up are in no dictionary, and give no text.
 */
export function lookupMessage(language: Language, key: MessageKey): string {
  return registry[language]?.[key] ?? koTranslations[key] ?? '';
}
