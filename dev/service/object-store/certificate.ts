import { generateKeyPairSync, randomBytes, sign } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

export type Certificate = { key: string; cert: string; file: string };

/**
 * The certificate of the object store's host, kept in a folder for the next start.
 * Written here byte by byte: Node has no writer of its own, and not every machine has openssl.
 */
export function certificateIn(folder: string, host: string): Certificate {
  const file = join(folder, 'object-store.crt');
  const keyFile = join(folder, 'object-store.key');
  if (!existsSync(file) || !existsSync(keyFile)) {
    const { key, cert } = makeCertificate(host);
    mkdirSync(folder, { recursive: true });
    writeFileSync(keyFile, key, { mode: 0o600 });
    writeFileSync(file, cert);
  }
  return { key: readFileSync(keyFile, 'utf8'), cert: readFileSync(file, 'utf8'), file };
}

/** A self-signed X.509 certificate (RFC 5280) that serves for this one host name. */
function makeCertificate(host: string): { key: string; cert: string } {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  const ecdsaWithSha256 = sequence(der(0x06, Buffer.from('2a8648ce3d040302', 'hex')));
  // Of several trusted certificates with one name, TLS compares a server's with any. The host's name is in `hostNames`.
  const ownName = Buffer.from(`${host} ${randomBytes(8).toString('hex')}`);
  const commonName = sequence(der(0x06, Buffer.from('550403', 'hex')), der(0x0c, ownName));
  const name = sequence(der(0x31, commonName));
  const year = new Date().getUTCFullYear() % 100;
  const validity = sequence(utcTime(year - 1), utcTime(year + 10));
  const hostNames = sequence(der(0x82, Buffer.from(host)));
  const subjectAltName = sequence(der(0x06, Buffer.from('551d11', 'hex')), der(0x04, hostNames));
  const content = sequence(
    der(0xa0, der(0x02, Buffer.of(2))),
    der(0x02, Buffer.concat([Buffer.of(1), randomBytes(15)])),
    ecdsaWithSha256,
    name,
    validity,
    name,
    publicKey.export({ type: 'spki', format: 'der' }),
    der(0xa3, sequence(subjectAltName)),
  );
  const signature = der(0x03, Buffer.of(0), sign('sha256', content, privateKey));
  const lines =
    sequence(content, ecdsaWithSha256, signature)
      .toString('base64')
      .match(/.{1,64}/g) ?? [];
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
    cert: ['-----BEGIN CERTIFICATE-----', ...lines, '-----END CERTIFICATE-----', ''].join('\n'),
  };
}

const sequence = (...content: Buffer[]) => der(0x30, ...content);

const utcTime = (year: number) => der(0x17, Buffer.from(`${String(year).padStart(2, '0')}0101000000Z`));

function der(tag: number, ...content: Buffer[]): Buffer {
  const value = Buffer.concat(content);
  const { length } = value;
  const size =
    length < 0x80 ? [length] : length < 0x100 ? [0x81, length] : [0x82, length >> 8, length & 0xff];
  return Buffer.concat([Buffer.of(tag, ...size), value]);
}
