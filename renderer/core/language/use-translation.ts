import { createContext, useContext } from 'react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';

type MessageValues = Readonly<Record<string, string | number>>;

/**
 * Looks a text up and fills its `{{name}}` places; numbers are written as the language does. To have a key that is
 * made of a code checked too, write it as a template over the code's type, as in t(`status.${status}`).
 */
export type Translate = (key: MessageKey, values?: MessageValues) => string;

export type Translation = {
  language: Language;
  setLanguage: (language: Language) => void;
  t: Translate;
};

export const TranslationContext = createContext<Translation | null>(null);

export function useTranslation(): Translation {
  const translation = useContext(TranslationContext);
  if (!translation) throw new Error('useTranslation must be used within LanguageProvider.');
  return translation;
}
