import { expect, test } from 'vitest';
import { classifyAddress, normalizeAddress } from './address-class.ts';
import { DestinationGuard, type ResolvedAddress } from './destination-guard.ts';

test.each([
  ['LOCAL', '10.1.2.3 127.0.0.1 172.31.255.255 192.168.1.1 ::1 fd12::1 ::ffff:192.168.0.1 ::ffff:c0a8:1'],
  ['LOCAL', '100.64.0.1 100.127.255.255 198.18.0.1 198.19.255.255 ::ffff:100.64.0.1'],
  [
    'PUBLIC',
    '172.32.0.1 1.2.3.4 223.255.255.255 2400::1 3fff:1000::1 2001:200::1 ::ffff:1.2.3.4 64:ff9b::102:304',
  ],
  ['DENIED', '168.63.129.16 169.254.169.254 0.1.2.3 224.0.0.1 255.255.255.255'],
  ['DENIED', '100.100.100.200 ::ffff:100.100.100.200 ::ffff:6464:64c8 64:ff9b::6464:64c8 64:ff9b::6440:1'],
  ['DENIED', '192.0.0.8 192.0.2.1 192.88.99.1 198.51.100.7 203.0.113.9 ::ffff:169.254.169.254'],
  [
    'DENIED',
    'fd00:ec2::254 fe80::1 :: ::1.2.3.4 64:ff9b::a00:1 64:ff9b:1::102:304 2001:db8::1 2001:1::1 2002::1 3fff:fff::1 ff02::1',
  ],
  ['DENIED', 'fe80::1%eth0 2400::1%1 localhost 1.2.3'],
])('%s are %s', (addressClass, addresses) => {
  for (const address of addresses.split(' ')) {
    expect(classifyAddress(address), address).toBe(addressClass);
  }
});

test('An address has one text, however it is written', () => {
  expect(normalizeAddress('FE80:0:0:0:0:0:0:0001')).toBe(normalizeAddress('fe80::1'));
  expect(normalizeAddress('::ffff:192.168.0.1')).toBe('0:0:0:0:0:ffff:c0a8:1');
  expect(normalizeAddress('::1')).toBe('0:0:0:0:0:0:0:1');
  expect(normalizeAddress('10.0.0.1')).toBe('10.0.0.1');
});

const shop = 'https://shop.test';
const allowedOrigins = [shop, 'http://10.0.0.5:8080', 'http://[::1]:3000'];

function guard({
  answers = [],
  approved = [],
  origins = allowedOrigins,
}: {
  answers?: string[];
  approved?: { origin: string; addresses: string[] }[];
  origins?: string[];
}) {
  const resolved: ResolvedAddress[] = answers.map((address) => ({
    address,
    family: address.includes(':') ? 6 : 4,
  }));
  const environment = {
    schemaVersion: 1 as const,
    id: 'e1',
    version: 1,
    name: 'Shop',
    kind: 'STAGING' as const,
    baseUrl: origins[0] ?? '',
    allowedOrigins: origins,
  };
  return new DestinationGuard({ environment, localApprovals: approved }, async () => resolved);
}

test.each([
  ['/basket', 'DESTINATION_INVALID'],
  ['https://elsewhere.test/', 'DESTINATION_FORBIDDEN'],
  ['http://shop.test/', 'DESTINATION_FORBIDDEN'],
  ['https://shop.test:8443/', 'DESTINATION_FORBIDDEN'],
  ['https://anna@shop.test/', 'DESTINATION_FORBIDDEN'],
  ['file:///etc/passwd', 'DESTINATION_FORBIDDEN'],
  [`blob:${shop}/1`, 'DESTINATION_FORBIDDEN'],
  [`${shop}/${'a'.repeat(8192)}`, 'DESTINATION_FORBIDDEN'],
])('%.40s is refused as %s', (url, code) => {
  expect(() => guard({}).destination(url)).toThrow(code);
});

test('The default port may be written out', () => {
  expect(guard({}).destination('https://SHOP.test:443/a?b')).toMatchObject({
    hostname: 'shop.test',
    port: 443,
  });
  expect(guard({}).destination('http://[::1]:3000/')).toMatchObject({ hostname: '::1', port: 3000 });
});

test.each([
  ['http://169.254.169.254', 'ADDRESS_FORBIDDEN'],
  ['http://metadata.google.internal', 'DESTINATION_FORBIDDEN'],
  ['http://metadata.google.internal.', 'DESTINATION_FORBIDDEN'],
  ['http://a.metadata.google.internal', 'DESTINATION_FORBIDDEN'],
  ['http://instance-data', 'DESTINATION_FORBIDDEN'],
])('An environment cannot allow %s', (origin, code) => {
  expect(() => guard({ origins: [shop, origin] })).toThrow(code);
});

test('A name is pinned to those of its addresses that are allowed', async () => {
  const approved = [{ origin: shop, addresses: ['10.0.0.1', '::1'] }];
  const answers = ['1.2.3.4', '10.0.0.1', '0:0:0:0:0:0:0:1'];
  await expect(guard({ answers, approved }).authorize(shop)).resolves.toMatchObject({
    addresses: answers.map((address) => ({ address })),
    port: 443,
  });
  const mixed = [...answers, 'fe80::1', '169.254.169.254', '10.0.0.2'];
  const { addresses } = await guard({ answers: mixed, approved }).authorize(shop);
  expect(addresses.map(({ address }) => address)).toEqual(answers);
  await expect(guard({ answers: mixed }).authorize(shop)).resolves.toMatchObject({
    addresses: [{ address: '1.2.3.4' }],
  });
  for (const refused of [['10.0.0.2', 'fe80::1'], [], Array(65).fill('1.2.3.4'), ['not an address']]) {
    await expect(guard({ answers: refused, approved }).authorize(shop)).rejects.toThrow('ADDRESS_FORBIDDEN');
  }
  for (const withheld of ['0.0.0.0', '::']) {
    await expect(guard({ answers: [withheld] }).authorize(shop)).rejects.toThrow('DNS_UNAVAILABLE');
  }
  // An approval counts for its own origin alone.
  await expect(guard({ approved }).authorize('http://10.0.0.5:8080')).rejects.toThrow('ADDRESS_FORBIDDEN');
});

test.each([
  ['of an origin that is not allowed', [{ origin: 'https://elsewhere.test', addresses: ['10.0.0.1'] }]],
  ['of a public address', [{ origin: shop, addresses: ['10.0.0.1', '1.2.3.4'] }]],
  ['given twice', Array(2).fill({ origin: shop, addresses: ['10.0.0.1'] })],
])('An approval %s is refused', (_, approved) => {
  expect(() => guard({ approved })).toThrow('LOCAL_APPROVAL_INVALID');
});
