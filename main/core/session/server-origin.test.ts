import { expect, test } from 'vitest';
import { product } from '../../../shared/product.ts';
import { openSecureStore } from '../storage/secure-json-store.ts';
import { openTemporaryFolder } from '../storage/temporary-folder.fixture.ts';
import { chooseServerOrigin } from './choose-server-origin.ts';
import { sameIdentity } from './local-identity.ts';
import { normalizeServerOrigin } from './server-origin.ts';

const preview = `https://branch-7.${product.previewHostingDomain}`;

test('accepts the origin of one safe server and nothing else', () => {
  expect(normalizeServerOrigin('https://App.Example.COM:443/')).toBe('https://app.example.com');
  expect(normalizeServerOrigin('http://localhost:3000')).toBe('http://localhost:3000');
  expect(normalizeServerOrigin(`https://not${product.previewHostingDomain}`)).toBeTruthy();
  const refused = [
    'http://192.168.0.2',
    'ftp://a.example',
    'a.example',
    preview,
    preview.toUpperCase(),
    `${preview}.`,
  ];
  for (const rest of ['/path', '?a=1', '#a']) refused.push(`https://a.example${rest}`);
  for (const text of [...refused, 'https://user@a.example']) {
    expect(() => normalizeServerOrigin(text), text).toThrow();
  }
});

test('the environment names the server, then the last session, then the package', () => {
  using temporary = openTemporaryFolder();
  const store = openSecureStore(temporary.folder, 'desktop-session.enc');
  const readPackageDescription = () => ({ vostrelServerUrl: ' https://packaged.example ' });
  const choose = (sources = {}) => chooseServerOrigin({ store, ...sources }).url;

  expect(choose()).toBe(product.defaultServerOrigin);
  expect(choose({ readPackageDescription })).toBe('https://packaged.example');
  expect(choose({ readPackageDescription: () => JSON.parse('{') })).toBe(product.defaultServerOrigin);
  store.save({ serverUrl: 'https://last.example' });
  expect(choose({ environmentOrigin: preview, readPackageDescription })).toBe('https://last.example');
  expect(choose({ environmentOrigin: 'https://named.example' })).toBe('https://named.example');
  expect(() => choose({ environmentOrigin: 'http://named.example' })).toThrow('Use an HTTPS server origin');
  store.save({ serverUrl: preview });
  expect(choose()).toBe(product.defaultServerOrigin);
  expect(store.hasValue()).toBe(false);
});

test('an identity stored under the former origin is the present one', () => {
  const former = { userId: 'u', serverUrl: product.legacyServerOrigin };
  const present = { userId: 'u', serverUrl: product.defaultServerOrigin };
  expect([sameIdentity(former, present), sameIdentity(present, former)]).toEqual([true, false]);
});
