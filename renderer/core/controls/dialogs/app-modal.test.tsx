import { fireEvent } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { showWidgets } from '../widget-page.fixture.tsx';
import { AppModal } from './app-modal.tsx';
import { isDialogOpen } from './is-dialog-open.ts';

test('the second half of a double Enter presses nothing behind a dialog that closes, while other keys reach the page', async () => {
  const dialog = (opened: boolean) => <AppModal opened={opened} onClose={() => {}} title="Login" />;
  const { rerender } = showWidgets(dialog(true));
  const press = (key: string) => fireEvent.keyDown(document.body, { key });
  const pressesSomething = () => press('Enter');
  expect(pressesSomething()).toBe(true);
  expect(isDialogOpen()).toBe(true);
  rerender(dialog(false));
  expect(isDialogOpen()).toBe(false);
  expect(pressesSomething()).toBe(false);
  await vi.waitFor(() => expect(pressesSomething()).toBe(true));

  // An Enter after another key is no second half: the user means it.
  rerender(dialog(true));
  rerender(dialog(false));
  expect(pressesSomething()).toBe(false);
  press('a');
  expect(pressesSomething()).toBe(true);
});
