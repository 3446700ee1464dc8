/** Decodes the text, as a pattern would take longer than all else that is done with a picture of megabytes. */
export function isBase64(text: string): boolean {
  const length = text.length - (/={0,2}$/.exec(text.slice(-2))?.[0].length ?? 0);
  const size = Math.floor((length * 3) / 4);
  // Decoding skips every foreign character except `-` and `_`, which web addresses have in place of `+` and `/`.
  const isWhole = length % 4 !== 1 && Buffer.from(text, 'base64').length === size;
  return isWhole && !text.includes('-') && !text.includes('_');
}
