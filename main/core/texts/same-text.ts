/**
 * Whether a user would call both texts the same: apps and browsers set prices and dates with blanks that no keyboard has,
 * and break lines where they like.
 */
export const isSameText = (shown: string, expected: string): boolean =>
  withPlainBlanks(shown) === withPlainBlanks(expected);

const withPlainBlanks = (text: string) => text.replace(/[\u00a0\u2009\u202f\n]/g, ' ');
