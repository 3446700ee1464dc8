import { useMutation } from '@tanstack/react-query';
import { fireEvent, screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';
import { Notices } from '../controls/notices/notices.tsx';
import { showWidgets } from '../controls/widget-page.fixture.tsx';
import { openSession, PageSession } from '../session/page-session.fixture.tsx';
import { useEndRefusalsOfForms } from './refusal-notice.ts';
import { showApiErrorModal, showRefusedChange } from './show-api-error-modal.tsx';

function Field({ name, tell }: { name: string; tell: (error: Error) => void }) {
  const { mutate } = useMutation({ mutationFn: () => Promise.reject(new Error(name)), onError: tell });
  return <input aria-label={name} onKeyDown={() => mutate()} />;
}

function Window({ isOpen }: { isOpen: boolean }) {
  useEndRefusalsOfForms();
  return (
    <>
      <Notices />
      {isOpen && <Field name="form" tell={showApiErrorModal} />}
      {isOpen && <Field name="row" tell={(error) => showRefusedChange(error, 'Seats')} />}
    </>
  );
}

test.for([
  ['form', 0],
  ['row', 1],
] as const)('once a refused %s is off the screen, %i notices tell of it', async ([name, left]) => {
  const { client } = openSession();
  const page = (isOpen: boolean) => (
    <PageSession client={client}>
      <Window isOpen={isOpen} />
    </PageSession>
  );
  const { rerender } = showWidgets(page(true));
  const field = screen.getByLabelText(name);
  field.focus();
  fireEvent.keyDown(field);
  await screen.findByRole('alert');
  await waitFor(() => expect(client.isMutating()).toBe(0));
  rerender(page(false));
  await waitFor(() => expect(screen.queryAllByRole('alert')).toHaveLength(left));
});
