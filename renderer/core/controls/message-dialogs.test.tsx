/*
 * Opens an error message over a dialog twice and closes it by its button, once after a harmless
 * key and once after Enter. Both times the focus has to return to the second field, not to the one
 * marked for autofocus.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import { showApiErrorModal } from '../errors/show-api-error-modal.tsx';
import { AppModal } from './app-modal.tsx';
import { MessageDialogs } from './message-dialogs.tsx';
import { showWidgets } from './widget-page.fixture.tsx';

test('a message over a dialog leaves the user at the field where he was, and takes Enter once', async () => {
  showWidgets(
    <MessageDialogs>
      <AppModal opened onClose={() => {}}>
        <input aria-label="First" data-autofocus />
        <input aria-label="Second" />
      </AppModal>
    </MessageDialogs>,
  );
  const field = screen.getByLabelText('Second');
  // Lets short timers run, so that a focus set late by a dialog would show up in the checks that
  // follow.
  const startOfDialog = () => act(() => sleep(5));
  await startOfDialog();
  const openMessage = () => {
    act(() => showApiErrorModal(new Error('refused')));
    return screen.findByRole('button', { name: catalogs['modal.error.action'].ko });
  };
  for (const [key, isTaken] of [
    ['a', false],
    ['Enter', true],
  ] as const) {
    field.focus();
    const button = await openMessage();
    button.focus();
    fireEvent.keyDown(button, { key });
    fireEvent.click(button);
    expect(document.activeElement).toBe(field);
    await startOfDialog();
    expect(document.activeElement).toBe(field);
    // `fireEvent` answers false when the default was prevented: the Enter that follows a message
    // closed by Enter is swallowed, while after 'a' it goes through.
    expect(fireEvent.keyDown(field, { key: 'Enter' })).toBe(!isTaken);
  }
  // By the time another message is open, Enter is no longer held back and reaches its button.
  expect(fireEvent.keyDown(await openMessage(), { key: 'Enter' })).toBe(true);
});
