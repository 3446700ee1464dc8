import { act, renderHook, waitFor } from '@testing-library/react';
import type { PropsWithChildren } from 'react';
import { expect, test } from 'vitest';
import {
  dropFailedWrite,
  failedWrites,
  forgetFailedWrites,
  keepFailedWrite,
} from '../../errors/failed-writes.ts';
import { LanguageProvider } from '../../language/language-provider.tsx';
import { useTranslation } from '../../language/use-translation.ts';
import { keepUnsavedWork } from '../../session/kept-work.ts';
import { openSession, PageSession } from '../../session/page-session.fixture.tsx';
import { useUnsentTexts } from './use-unsent-texts.ts';

test('a text that was not stored shows after the next sign-in, and never again once it is settled', async () => {
  const { client } = openSession();
  const wrapper = ({ children }: PropsWithChildren) => (
    <PageSession client={client}>
      <LanguageProvider>{children}</LanguageProvider>
    </PageSession>
  );
  const signIn = () =>
    renderHook(
      () => {
        useUnsentTexts();
        return useTranslation();
      },
      { wrapper },
    );
  const first = signIn();
  keepFailedWrite({ what: 'Night trains', reason: 'The service is down.' });
  keepUnsavedWork();
  first.unmount();
  forgetFailedWrites();

  const { result } = signIn();
  expect(failedWrites()).toMatchObject([{ what: 'Night trains' }]);
  act(() => failedWrites().forEach(dropFailedWrite));
  const before = result.current.t;
  act(() => result.current.setLanguage('ja'));
  await waitFor(() => expect(result.current.t).not.toBe(before));
  expect(failedWrites()).toEqual([]);
});
