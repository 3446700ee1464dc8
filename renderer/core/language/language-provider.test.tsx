import { act, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { catalogs, type MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { LanguageProvider } from './language-provider.tsx';
import { LANGUAGE_STORAGE_KEY } from './stored-language.ts';
import { type Translation, useTranslation } from './use-translation.ts';

const cancel = catalogs['common.cancel'];
let translation: Translation;

function Probe() {
  translation = useTranslation();
  return <p>{translation.t('common.cancel')}</p>;
}

const show = () =>
  render(
    <LanguageProvider>
      <Probe />
    </LanguageProvider>,
  );

beforeEach(() => localStorage.clear());

test('shows Korean until the stored language has arrived, and the last choice in the end', async () => {
  localStorage.setItem(LANGUAGE_STORAGE_KEY, 'en');
  show();
  expect(screen.getByText(cancel.ko)).toBeDefined();
  await waitFor(() => screen.getByText(cancel.en));
  expect(document.documentElement.lang).toBe('en');

  act(() => translation.setLanguage('ja'));
  act(() => translation.setLanguage('ko'));
  act(() => translation.setLanguage('ja'));
  await waitFor(() => screen.getByText(cancel.ja));
  expect(localStorage.getItem(LANGUAGE_STORAGE_KEY)).toBe('ja');
  expect(translation.t('status.invented' as MessageKey)).toBe('');
});

test('replaces a stored language that it does not speak', () => {
  localStorage.setItem(LANGUAGE_STORAGE_KEY, 'fr');
  show();
  expect(localStorage.getItem(LANGUAGE_STORAGE_KEY)).toBe('ko');
});

test('speaks any language while the page storage refuses to read and write', async () => {
  const refuse = () => {
    throw new DOMException('Denied', 'SecurityError');
  };
  vi.spyOn(Storage.prototype, 'getItem').mockImplementation(refuse);
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(refuse);
  onTestFinished(() => void vi.restoreAllMocks());
  show();
  act(() => translation.setLanguage('en'));
  await waitFor(() => screen.getByText(cancel.en));
});

test('fills the places of a text with the values as they are', () => {
  show();
  const gap = catalogs['executionTargets.removePlatform'].ko;
  expect(translation.t('executionTargets.removePlatform', { platform: '$& {{x}}', other: 1 })).toBe(
    gap.replace('{{platform}}', () => '$& {{x}}'),
  );
  expect(translation.t('executionTargets.removePlatform')).toBe(gap);
  const change = { title: 'Fix {{status}}', status: 'Done' };
  expect(translation.t('milestones.statusChanged', change)).toContain('Fix {{status}}');
});
