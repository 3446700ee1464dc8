import dns from 'node:dns';
import tls from 'node:tls';

/** The object store's name. Nothing outside answers to it: `.test` names are never given away. */
export const objectStoreHost = 'files.vostrel.test';

/*
 * Loaded before the application in a development run (`node --import`), so that the application itself needs no
 * switch: the name leads to this computer, and NODE_EXTRA_CA_CERTS names the certificate.
 */
const lookup = dns.lookup as (host: string, ...rest: unknown[]) => void;
dns.lookup = ((host: string, ...rest: unknown[]) =>
  lookup(host === objectStoreHost ? '127.0.0.1' : host, ...rest)) as typeof dns.lookup;

/** Does what NODE_EXTRA_CA_CERTS does for a process that already runs, such as a test. */
export function trustCertificate(certificate: string): void {
  tls.setDefaultCACertificates([...tls.getCACertificates('default'), certificate]);
}
