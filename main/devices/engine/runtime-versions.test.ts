import { expect, test } from 'vitest';
import { isSupportedNode } from './runtime-versions.ts';

test('Node.js is supported from the versions on that load the server', () => {
  const versions = [
    'v18.20.1',
    'v20.18.3',
    'v20.19.0',
    'v21.7.0',
    'v22.11.0',
    'v22.12.0',
    'v23.1.0',
    'v24.0.0',
    'v25.2.1',
    '',
  ];
  expect(versions.filter(isSupportedNode)).toEqual(['v20.19.0', 'v22.12.0', 'v24.0.0', 'v25.2.1']);
});
