import { expect, test } from 'vitest';
import { pageAddress } from './page-address.ts';

test('writes an address as the page reports it', () => {
  for (const [folder, development, address] of [
    ['/c:/Vostrel (1)/renderer', undefined, 'file:///C:/Vostrel%20(1)/renderer/index.html'],
    ['/opt/renderer', undefined, 'file:///opt/renderer/index.html'],
    ['/opt/renderer', 'http://127.0.0.1:5173', 'http://127.0.0.1:5173/'],
  ] as const)
    expect(pageAddress('index', folder, development)).toBe(address);
});
