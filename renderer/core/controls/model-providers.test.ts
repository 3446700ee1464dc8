/*
 * Covers two known words in one text, spaces and case, an unknown name, and a blank one.
 */
import { expect, test } from 'vitest';
import { modelProviderLabel } from './model-providers.tsx';

test.each([
  ['azure-openai', 'OpenAI'],
  [' Claude ', 'Anthropic'],
  ['  Own lab ', 'Own lab'],
  [' ', 'Unknown'],
])('the provider %j is called %s', (provider, label) => expect(modelProviderLabel(provider)).toBe(label));
