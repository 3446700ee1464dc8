/*
 * Compares the versions of one message and lists its faults as short phrases: empty texts, foreign
 * scripts, untranslated sentences, and unequal placeholders or line counts. An empty list means
 * that none of these was found; the meaning of a translation is not judged.
 */
import { SUPPORTED_LANGUAGES } from '../contracts/languages.ts';
import type { Language } from '../contracts/primitives.ts';

type Texts = Record<Language, string>;

/**
 * Latin letters are allowed in each language, so names pass. Han characters count as foreign in
 * Korean but not in Japanese.
 */
const otherScripts: Record<Language, RegExp> = {
  ko: /[\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Han}]/u,
  en: /[\p{Script=Hangul}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Han}]/u,
  ja: /\p{Script=Hangul}/u,
};

/**
 * Sorting lets a translation put its placeholders in another order: {{b}} {{a}} equals {{a}}
 * {{b}}. Repeats are kept, so using one twice in a single language is a difference.
 */
const placeholders = (text: string) => (text.match(/\{\{.*?\}\}/g) ?? []).sort().join();
const lines = (text: string) => text.split('\n').length;
/**
 * A set of traits with more than one member means a mismatch; with one text or none there is
 * nothing to differ.
 */
const differ = (texts: string[], trait: (text: string) => unknown) => new Set(texts.map(trait)).size > 1;

/** A name or a format may read the same everywhere; a sentence may not. */
const isLeftInEnglish = (text: string, english: string) =>
  !otherScripts.en.test(text) && english.split(' ').filter((word) => /^[a-z]+\W?$/.test(word)).length >= 2;

/** What is wrong with a text that stands in several languages, for whoever has to mend it. */
export function textFaults(texts: Texts): string[] {
  // Empty texts are left out of the later comparisons, so a missing translation is reported once
  // and not also as a difference in placeholders.
  const written = SUPPORTED_LANGUAGES.filter((language) => texts[language]);
  const values = written.map((language) => texts[language]);
  return [
    ...SUPPORTED_LANGUAGES.filter((language) => !texts[language]).map((language) => `${language} is empty`),
    ...written
      .filter((language) => otherScripts[language].test(texts[language]))
      .map((language) => `${language} holds another language`),
    ...written
      .filter((language) => language !== 'en' && isLeftInEnglish(texts[language], texts.en))
      .map((language) => `${language} is not translated`),
    ...(differ(values, placeholders) ? ['placeholders differ'] : []),
    ...(differ(values, lines) ? ['numbers of lines differ'] : []),
  ];
}
