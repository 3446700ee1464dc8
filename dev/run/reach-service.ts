/*
 * Turns the service's address and certificate into environment, modules and switches, as Node.js
 * and Chromium each learn of a certificate in their own way.
 */
import { createHash, X509Certificate } from 'node:crypto';
import type { Service } from '../service/service.ts';
import { objectStoreHost } from '../service/trust.ts';
import type { LaunchOptions } from '../shell/launch.ts';

export type Reach = Required<Pick<LaunchOptions, 'environment' | 'modules' | 'chromiumSwitches'>>;

/** What the application and its browser are started with so that they find and trust the stand-in service. */
export function reachService({ origin, certificate }: Pick<Service, 'origin' | 'certificate'>): Reach {
  // Chromium's switch compares a hash of the public key in its SPKI form, so hashing the whole
  // certificate would never match. A new certificate for the same key keeps its fingerprint.
  const publicKey = new X509Certificate(certificate.cert).publicKey.export({ type: 'spki', format: 'der' });
  const fingerprint = createHash('sha256').update(publicKey).digest('base64');
  return {
    environment: { VOSTREL_SERVER_URL: origin, NODE_EXTRA_CA_CERTS: certificate.file },
    modules: [import.meta.resolve('../service/trust.ts')],
    chromiumSwitches: [
      `--host-resolver-rules=MAP ${objectStoreHost} 127.0.0.1`,
      `--ignore-certificate-errors-spki-list=${fingerprint}`,
    ],
  };
}
