/** Fast also for pictures of megabytes, on which a pattern takes longer than all else that is done with them. */
export function isBase64(text: string): boolean {
  const length = text.length - (/={0,2}$/.exec(text.slice(-2))?.[0].length ?? 0);
  const size = Math.floor((length * 3) / 4);
  // What doesn't belong is left out when it is decoded, but for the signs that addresses have instead of others.
  const isWhole = length % 4 !== 1 && Buffer.from(text, 'base64').length === size;
  return isWhole && !text.includes('-') && !text.includes('_');
}
