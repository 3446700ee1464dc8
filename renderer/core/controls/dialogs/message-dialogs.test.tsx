import { setTimeout as sleep } from 'node:timers/promises';
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { catalogs } from '../../../../shared/catalogs/catalogs.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { showWidgets } from '../widget-page.fixture.tsx';
import { AppModal } from './app-modal.tsx';
import { MessageDialogs } from './message-dialogs.tsx';

test('a message over a dialog leaves the user at the control where he was, at once and from then on', async () => {
  showWidgets(
    <MessageDialogs>
      <AppModal opened onClose={() => {}}>
        <input aria-label="First" data-autofocus />
        <button type="button">Second</button>
      </AppModal>
    </MessageDialogs>,
  );
  const control = screen.getByText('Second');
  const startOfDialog = () => act(() => sleep(5));
  await startOfDialog();
  control.focus();
  act(() => showApiErrorModal(new Error('refused')));
  const button = await screen.findByRole('button', { name: catalogs['modal.error.action'].ko });
  button.focus();
  fireEvent.click(button);
  expect(document.activeElement).toBe(control);
  await startOfDialog();
  expect(document.activeElement).toBe(control);
});
