import type { Design } from '../../core/data/designs/design-records.ts';
import { inOneForm } from '../../core/language/one-form.ts';

export const normalizeDesignSearch = (text: string) =>
  inOneForm(text).trim().toLocaleLowerCase().replace(/\s/g, '');

const initialConsonants = 'ㄱㄲㄴㄷㄸㄹㅁㅂㅃㅅㅆㅇㅈㅉㅊㅋㅌㅍㅎ';
const firstInitial = 0x1100;

/** Korean syllables reduced to the consonants that they begin with, as people type them to search quickly. */
function toInitialConsonants(text: string): string {
  return text
    .normalize('NFD')
    .replace(/[\u1161-\u1175\u11A8-\u11C2]/g, '')
    .replace(/[\u1100-\u1112]/g, (initial) => initialConsonants[initial.charCodeAt(0) - firstInitial] ?? '');
}

/** The designs whose title holds the text, in full or by its initial consonants. */
export function findDesigns(designs: readonly Design[], text: string): readonly Design[] {
  const wanted = normalizeDesignSearch(text);
  if (!wanted) return designs;
  return designs.filter(({ title }) =>
    [title, toInitialConsonants(title)].some((form) => normalizeDesignSearch(form).includes(wanted)),
  );
}
