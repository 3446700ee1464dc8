import { SUPPORTED_LANGUAGES } from '../../../../../shared/contracts/languages.ts';
import type { Language } from '../../../../../shared/contracts/primitives.ts';

/** Texts by key, each in every language; keys may stand in groups. */
type CopyTable = { [key: string]: Record<Language, unknown> | CopyTable };

/** A table as one language reads it. */
export type CopyOf<Table> = {
  [Key in keyof Table]: Table[Key] extends { ko: infer Text } ? Text : CopyOf<Table[Key]>;
};

export function copyByLanguage<Table extends object>(
  table: Table & CopyTable,
): Record<Language, CopyOf<Table>> {
  const copies = SUPPORTED_LANGUAGES.map((language) => [language, copyIn(language, table)]);
  return Object.fromEntries(copies);
}

function copyIn<Table extends object>(language: Language, table: Table): CopyOf<Table> {
  const entries = Object.entries(table).map(([key, texts]) => [
    key,
    language in texts ? texts[language] : copyIn(language, texts),
  ]);
  return Object.fromEntries(entries);
}
