/**
 * Whether a user would call both texts the same: apps and browsers set prices and dates with blanks that no keyboard has,
 * break lines where they like and tell of paragraphs and cells, also of empty ones.
 */
export const isSameText = (shown: string, expected: string): boolean =>
  onOneLine(shown) === onOneLine(expected);

const onOneLine = (text: string) =>
  text
    .split(/[\r\n\t]+/)
    .filter(Boolean)
    .join(' ')
    .replace(/[\u00a0\u2009\u202f]/g, ' ');
