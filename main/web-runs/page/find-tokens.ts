type Part = { text: string; start: number; end: number };

/**
 * Finds tokens in a page's text, in which a line end stands between texts that stand apart on the screen. Many sites put
 * nothing between their elements, so that the words of a menu or a table run together as the pieces of a token do: only
 * how they are written tells them apart. Runs within the page: nothing from outside this function is known there.
 */
export function findTokens(page: string): Pick<Part, 'start' | 'end'>[] {
  const find = (pattern: RegExp, { text, start } = { text: page, start: 0 }): Part[] =>
    [...text.matchAll(pattern)].map((match) => {
      const from = start + match.index;
      return { text: match[0], start: from, end: from + match[0].length };
    });
  const group = (parts: Part[], belongs: (next: Part, before: Part) => boolean) => {
    const groups: Part[][] = [];
    for (const part of parts) {
      const before = groups.at(-1)?.at(-1);
      if (before && belongs(part, before)) groups.at(-1)?.push(part);
      else groups.push([part]);
    }
    return groups;
  };
  const lengthOf = (parts: Part[]) => parts.reduce((sum, { text }) => sum + text.length, 0);
  const isLong = (parts: Part[]) => lengthOf(parts) >= 16;

  /** Hardly any piece of a token looks like this, so that none goes on beyond it. */
  const isWord = ({ text }: Part) => /^(?=.*[aeiou])[A-Z][a-z]+$|^([A-Z][a-z]{2,}){2}$/.test(text);
  const wordOrNumber = /^([A-Z]?[a-z]{0,20}|[A-Z]{0,20}|[A-Z]?[a-z]+([A-Z][a-z]+){1,2})\d{0,11}$/;
  const amount = /^\d{1,3}[A-Za-z]{0,2}$/;
  /** Hardly any word of a European language has such letters side by side or no vowel, and most tokens do. */
  const oddLetters = /[jqv](?![aeiour])|[bcfghkmptwxyz][jqvx]|[cfgkpwxz][bdwz]|^[^aeiou\d]+\d*$/i;
  const isMixed = (part: Part) => {
    const { text } = part;
    if (isWord(part) || amount.test(text)) return false;
    return !wordOrNumber.test(text) || (text.length > 3 && oddLetters.test(text));
  };
  /** Together with what stands near, as some pieces of a token look like words. */
  const findMixed = (parts: Part[]) =>
    group(parts, (next, before) => !isWord(next) && !isWord(before))
      .flatMap((some) =>
        some.map((part, index) => (isMixed(part) ? some.slice(Math.max(0, index - 6), index + 7) : [])),
      )
      .filter((near) => isLong(near) && lengthOf(near.filter(isMixed)) > 5);

  /** Pieces of hexadecimal tokens may be words, as "decade" is. */
  const isHex = ({ text }: Part) => /^([\da-f]+|[\dA-F]+)$/.test(text);
  const findHex = (parts: Part[]) =>
    group(parts, (next, before) => isHex(next) && isHex(before)).filter(
      (some) => isLong(some) && lengthOf(some.filter(({ text }) => /\D/.test(text))) > 5,
    );

  /** Begins like the one before it, as order numbers do, or counts on from it, as the days of a calendar do. */
  const isNextInList = ({ text }: Part, index: number, pieces: Part[]) => {
    const before = pieces[index - 1]?.text ?? '';
    const beginning = text.slice(0, Math.ceil(text.length / 2));
    return before.startsWith(beginning) || Math.abs(Number(text) - Number(before)) === 1;
  };
  /** As the states in a column are, of which each has four letters. Of a token's pieces, some never do. */
  const isReadable = ({ text }: Part) => /^(?=.*[aeiouy])[a-z]{3,}$/i.test(text) && !oddLetters.test(text);
  /** Tokens are cut into pieces of one length, apart from the last. */
  const findCut = (pieces: Part[]) =>
    group(pieces, (next, before) => next.text.length === before.text.length).flatMap(
      (same, index, groups) => {
        const others = same.filter((piece) => !isWord(piece));
        const isList = others.filter(isNextInList).length > others.length * 0.3;
        if (others.length < 3 || isList || others.every(isReadable)) return [];
        const next = groups[index + 1]?.[0];
        const isRest =
          next && next.text.length < (same[0]?.text.length ?? 0) && (next.text.length < 3 || !isWord(next));
        const rest = isRest ? [next] : [];
        return isLong([...others, ...rest]) ? [[...same, ...rest]] : [];
      },
    );

  const findInPieces = (run: Part) => {
    const lines = find(/.+/g, run);
    const unnumbered = lines.filter(({ text }) => !/^\d{1,2}$/.test(text));
    const parts = find(/[A-Za-z\d]+/g, run);
    return [findCut(lines), findCut(unnumbered), findMixed(parts), findHex(parts)].flat();
  };
  const signed = /\be\n?y\n?J(?:\n?[\w.-]){20,}/g;
  /** Twelve small words or more open a wallet. */
  const phrase = /(?:\b(?:\d+\n)?[a-z]{3,8}\n){11,}(?:\d+\n)?[a-z]{3,8}\b/g;
  return [
    ...[/\b[\w+/=-]{24,}\b/g, signed, phrase].flatMap((pattern) => find(pattern)),
    ...find(/(?:[\w+/=-]\n?){24,}/g)
      .flatMap(findInPieces)
      .map((parts) => ({ start: parts[0]?.start ?? 0, end: parts.at(-1)?.end ?? 0 })),
  ];
}
