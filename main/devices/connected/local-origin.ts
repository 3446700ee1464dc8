const hosts = ['localhost', '127.0.0.1', '[::1]'];

/** Automation controls devices without a password, so its server must be on this computer. */
export function requireLocalOrigin(address: string): string {
  const url = URL.parse(address);
  const isLocal =
    url !== null &&
    ['http:', 'https:'].includes(url.protocol) &&
    hosts.includes(url.hostname) &&
    url.href === `${url.origin}/`;
  if (!isLocal) throw new Error('Appium status endpoint must be local');
  return url.origin;
}
