/** The first minor version of each release of Node.js that can do something, as can all releases after the last one. */
type FirstMinors = Record<number, number>;

/** Odd releases never loaded the server's modules. */
const loadingServer: FirstMinors = { 20: 19, 22: 12, 24: 0 };
const readingSystemCertificates: FirstMinors = { 22: 19, 24: 6 };

export const isSupportedNode = (version: string) => isFrom(version, loadingServer);

/** Whether `NODE_USE_SYSTEM_CA` says something to it. */
export const knowsSystemCertificates = (version: string) => isFrom(version, readingSystemCertificates);

function isFrom(version: string, firstMinors: FirstMinors): boolean {
  const [major = 0, minor = 0] = numbersOf(version);
  return major > 24 || minor >= (firstMinors[major] ?? Number.POSITIVE_INFINITY);
}

export function isSupportedNpm(version: string): boolean {
  const [major = 0] = numbersOf(version);
  return major >= 10;
}

function numbersOf(version: string): number[] {
  return /^v?(\d+)\.(\d+)/.exec(version.trim())?.slice(1).map(Number) ?? [];
}
