/** The first minor version of each older release of Node.js that loads the server's modules; odd releases never did. */
const firstMinor: Record<number, number> = { 20: 19, 22: 12 };

export function isSupportedNode(version: string): boolean {
  const [major = 0, minor = 0] = numbersOf(version);
  return major >= 24 || minor >= (firstMinor[major] ?? Number.POSITIVE_INFINITY);
}

export function isSupportedNpm(version: string): boolean {
  const [major = 0] = numbersOf(version);
  return major >= 10;
}

function numbersOf(version: string): number[] {
  return /^v?(\d+)\.(\d+)/.exec(version.trim())?.slice(1).map(Number) ?? [];
}
