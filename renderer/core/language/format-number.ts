import type { Language } from '../../../shared/contracts/primitives.ts';

const formats: Partial<Record<Language, Intl.NumberFormat>> = {};

/** Writes a number as the language does. `t` does so with every number among its values. */
export function formatNumber(language: Language, value: number): string {
  formats[language] ??= new Intl.NumberFormat(language);
  return formats[language].format(value);
}
