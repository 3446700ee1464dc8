import { type ReactNode, useCallback, useEffect, useMemo, useState } from 'react';
import type { Language } from '../../../shared/contracts/primitives.ts';
import { isLoaded, loadCatalog, lookupMessage } from './dictionaries.ts';
import { fillPlaceholders } from './fill-placeholders.ts';
import { formatNumber } from './format-number.ts';
import { getStoredLanguage, storeLanguage } from './stored-language.ts';
import { DEFAULT_LANGUAGE } from './supported-language.ts';
import { type Translate, TranslationContext } from './use-translation.ts';

type Props = {
  /** The language to start in; the stored choice is then neither read nor written. */
  initialLanguage?: Language;
  children: ReactNode;
};

export function LanguageProvider({ initialLanguage, children }: Props) {
  const [language, setLanguage] = useState(() => initialLanguage ?? getStoredLanguage());
  const [readyLanguage, setReadyLanguage] = useState(() =>
    isLoaded(language) ? language : DEFAULT_LANGUAGE,
  );
  const shownLanguage = readyLanguage === language ? language : DEFAULT_LANGUAGE;

  useEffect(() => {
    if (initialLanguage) setLanguage(initialLanguage);
  }, [initialLanguage]);

  useEffect(() => {
    document.documentElement.lang = language;
    if (!initialLanguage) storeLanguage(language);
  }, [language, initialLanguage]);

  useEffect(() => {
    let isChosen = true;
    const show = () => {
      if (isChosen) setReadyLanguage(language);
    };
    // When loading fails, the page stays in Korean, and there is nothing to tell.
    loadCatalog(language).then(show, () => {});
    return () => {
      isChosen = false;
    };
  }, [language]);

  const t = useCallback<Translate>(
    (key, values = {}) =>
      fillPlaceholders(lookupMessage(shownLanguage, key), values, (value) =>
        typeof value === 'number' ? formatNumber(shownLanguage, value) : value,
      ),
    [shownLanguage],
  );
  const translation = useMemo(() => ({ language, setLanguage, t }), [language, t]);
  return <TranslationContext value={translation}>{children}</TranslationContext>;
}
