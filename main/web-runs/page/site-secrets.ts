import { secretForms } from '../../core/vaults/secret-forms.ts';

/** What a site keeps in the browser under test. */
export type SiteValues = {
  cookies: { value: string; httpOnly: boolean }[];
  /** The parts of the page's address that a site fills in. */
  address: string[];
  stored: string[];
};

const shortestSecret = 8;
const shortestToken = 16;
const token = /[\w+/~-][\w+/~.-]{14,}[\w+/~-]=*/g;
/** As people write them: no token keeps to upper and lower case, and none is a single long word. */
const plainWord = /^(\p{Lu}?\p{Ll}{0,20}|\p{Lu}{1,20}|\p{Lo}{1,20})$/u;

/**
 * Finds what a page shows of a site's own values and what could open an account. Sites keep their settings and texts
 * there too, so most of it is harmless.
 */
export function findShownSecrets({ cookies, address, stored }: SiteValues, shown: string[]): string[] {
  const text = shown.join('');
  const isShown = (value: string) => value !== '' && secretForms(value).some((form) => text.includes(form));
  const sealed = cookies.filter(({ httpOnly }) => httpOnly).map(({ value }) => value);
  const open = [...cookies.map(({ value }) => value), ...address].flatMap(secretsIn);
  // A site may keep many megabytes, so these are not looked for one by one.
  const shownTokens = new Set(tokensIn(shown.join('\n')));
  const tokens = stored.flatMap((value) => tokensIn(value).filter((one) => shownTokens.has(one)));
  return [...new Set([...[...sealed, ...open].filter(isShown), ...tokens])];
}

/** None in a short value, in plain words and in sentences, unless one of these holds a token. */
function secretsIn(value: string): string[] {
  return [value, decoded(value)].flatMap((one) => {
    if (one.length < shortestSecret || isPlain(one)) return [];
    return /\s/.test(one) ? tokensIn(one) : [one];
  });
}

/** Whatever holds them: a header, or JSON within JSON. */
const tokensIn = (text: string): string[] =>
  (text.replaceAll('\\/', '/').match(token) ?? []).filter(
    (one) => one.length >= shortestToken && !isPlain(one),
  );

const isPlain = (text: string) => text.split(/[^\p{L}\p{N}]+/u).every((word) => plainWord.test(word));

function decoded(value: string): string {
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}
