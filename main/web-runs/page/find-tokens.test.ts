import { expect, test } from 'vitest';
import { findTokens } from './find-tokens.ts';

/** The pieces that would be shown of texts that stand apart. */
function shown(pieces: string[]): string[] {
  const tokens = findTokens(pieces.join('\n'));
  let end = -1;
  return pieces.filter((piece) => {
    const start = end + 1;
    end = start + piece.length;
    return !tokens.some((token) => token.start < end && token.end > start);
  });
}

const cut = (token: string, length: number) => token.match(new RegExp(`.{1,${length}}`, 'g')) ?? [];

const days = Array.from({ length: 31 }, (_, day) => day + 1).join(' ');

test.each([
  ['a menu', 'Home Orders Customers Reports Settings GitHub Bestellungen Wi-Fi'],
  ['rows', 'ORD-2024-00123 Anna 2024-12-24 Paid 120 ORD-2024-00124 Bob 12/24/2024 OPEN 24/7'],
  ['order numbers', 'ORD-2024-00123 ORD-2024-00124 ORD-2024-00131 ORD-2024-00139'],
  ['names and tags', 'userName react iPhone15 vue css backend LinkedIn urgent frontend 12KB 24h'],
  ['states and headings', 'PASS FAIL PASS PASS SKIP FAIL name type size date'],
  ['numbers', '38 26 7 1204 5 89 10234 60 85 3 450 17'],
  ['a calendar', `S M T W T F S 29 30 ${days} 1 2`],
  ['another calendar', `Su Mo Tu We Th Fr Sa 29 30 ${days} 1 2`],
  ['years', '2018 2019 2020 2021 2022 2023 2024 2025'],
])('%s is no token', (_, texts) => {
  expect(shown(texts.split(' '))).toEqual(texts.split(' '));
});

test.each([
  ['hex', '4f9a03b7c2d1deadbeef8e6a51f0'],
  ['base64', 'dGhpcyBpcyBhIHNlY3JldA=='],
  ['a UUID', '7c9e6679-7425-40de-944b-e07fc1f90ae7'],
  ['an authenticator', 'JBSWY3DPEHPK3PXPMFRGGZDF'],
  ['an API', 'sk_live_51HqLyjWDarjtT1zdp7dc'],
  ['lower case', 'qmxzkfpwlrtbvhngdjcswyae'],
  ['digits', '582039471694027318650927'],
])('A token of %s is hidden, however it is cut', (_, token) => {
  for (const length of [1, 2, 3, 4, 5, 6, 8, 12, 40]) {
    expect(shown(['Authenticator', ...cut(token, length), 'Regenerate'])).toEqual([
      'Authenticator',
      'Regenerate',
    ]);
  }
});

test.each([
  ['with words among its pieces', '4f9a03b7c2d1 dead beef 8e6a51f0'],
  ['cut at its capitals', 'd Ghpcy Bpcy Bh IHNl Y3 Jld A'],
  ['of words alone', 'deadbeef cafe facade decade'],
  ['with numbers between its pieces', '48213 2 90377 3 15562 4 73048'],
  ['signed', 'eyJhbGciOi JIUzI1NiJ9.eyJzdWI iOiIxMjM0NSJ9.c2ln-_'],
  ['for a wallet', 'witness ability able about above absent absorb abstract absurd abuse access accident'],
])('A token %s is hidden', (_, pieces) => {
  expect(shown(['Key', ...pieces.split(' ')])).toEqual(['Key']);
});
