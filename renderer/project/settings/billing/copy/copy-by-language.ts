import type { Language } from '../../../../../shared/contracts/primitives.ts';

/** A table of texts with its three languages side by side, as one language reads it. */
export type CopyOf<Table> = {
  [Key in keyof Table]: Table[Key] extends Record<Language, infer Text> ? Text : CopyOf<Table[Key]>;
};

export function copyByLanguage<Table extends object>(table: Table): Record<Language, CopyOf<Table>> {
  return { ko: copyIn('ko', table), en: copyIn('en', table), ja: copyIn('ja', table) };
}

function copyIn<Table extends object>(language: Language, table: Table): CopyOf<Table> {
  const entries = Object.entries(table).map(([key, texts]) => [
    key,
    language in texts ? texts[language] : copyIn(language, texts),
  ]);
  return Object.fromEntries(entries);
}
