const loopbackHosts = ['localhost', '127.0.0.1'];

/** Whether files may be fetched from this address: encrypted, or from this very computer. */
export function isDeliveryAddress(address: string): boolean {
  const url = URL.parse(address);
  return url?.protocol === 'https:' || (url?.protocol === 'http:' && loopbackHosts.includes(url.hostname));
}
