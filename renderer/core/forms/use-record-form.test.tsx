import { fireEvent, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../controls/widget-page.fixture.tsx';
import { ChangedMeanwhile } from '../errors/changed-meanwhile.ts';
import { keepUnsavedWork } from '../session/kept-work.ts';
import { RequestFailure } from '../transport/request-failure.ts';
import { FieldConflicts } from './field-conflicts.tsx';
import { useKeptForm } from './use-kept-form.ts';

type Values = { title: string; text: string };
type Send = (change: Partial<Values>, seen: Values) => Promise<Values>;

function Form({ stored, send }: { stored: Values; send: Send }) {
  const { form, record } = useKeptForm<Values, Values>({ name: 'seats', stored });
  const { isDirty } = form.formState;
  return (
    <form onSubmit={form.handleSubmit(async (values) => void (await record.save(values, send)))}>
      <input aria-label="Title" {...form.register('title')} />
      <input aria-label="Text" {...form.register('text')} />
      <FieldConflicts record={record} labelOf={(field) => field} />
      <button type="submit">{isDirty ? 'Save' : 'Saved'}</button>
    </form>
  );
}

const field = (name: string) => screen.getByLabelText<HTMLInputElement>(name);
const type = (name: string, value: string) => fireEvent.input(field(name), { target: { value } });
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));
const valuesOf = () => [field('Title').value, field('Text').value];

function open(send: Send) {
  const { rerender } = showWidgets(<Form stored={{ title: 'Seats', text: 'Old' }} send={send} />);
  return (title: string, text: string) => rerender(<Form stored={{ title, text }} send={send} />);
}

test('untouched fields follow others, typed ones stay, and only these are sent', async () => {
  const send = vi.fn<Send>(async ({ title = '' }) => ({ title: title.trim(), text: 'New' }));
  const storeElsewhere = open(send);
  type('Title', 'My seats ');
  storeElsewhere('Seats', 'New');
  expect(valuesOf()).toEqual(['My seats ', 'New']);
  press('Save');
  await screen.findByText('Saved');
  expect(send).toHaveBeenCalledExactlyOnceWith({ title: 'My seats ' }, { title: 'Seats', text: 'New' });
  expect(valuesOf()).toEqual(['My seats', 'New']);
});

test('what is typed during a save stays, whatever becomes of the save', async () => {
  const refused = Promise.withResolvers<Values>();
  const stored = Promise.withResolvers<Values>();
  const send = vi.fn<Send>().mockReturnValueOnce(refused.promise).mockReturnValueOnce(stored.promise);
  const storeElsewhere = open(send);
  type('Title', 'Rows');
  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalledOnce());
  // The view shows the title before the service has refused it.
  storeElsewhere('Rows', 'Old');
  type('Text', 'Mine');
  refused.reject(new Error('refused'));
  storeElsewhere('Seats', 'Old');
  await waitFor(() => expect(valuesOf()).toEqual(['Rows', 'Mine']));

  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalledTimes(2));
  type('Title', 'Rows of seats');
  stored.resolve({ title: 'Rows', text: 'Mine' });
  storeElsewhere('Rows', 'Mine');
  await waitFor(() => expect(valuesOf()).toEqual(['Rows of seats', 'Mine']));
  expect(screen.queryByText(catalogs['desktopWorkspace.conflict'].ko)).toBeNull();
  expect(screen.getByText('Save')).toBeTruthy();
});

test('a field that both have changed is sent only after the user has chosen', async () => {
  const send = vi.fn<Send>(async ({ title = '', text = '' }) => ({ title, text }));
  const storeElsewhere = open(send);
  type('Title', 'Mine');
  type('Text', 'My text');
  send.mockRejectedValueOnce(new ChangedMeanwhile(new RequestFailure(), { title: 'Theirs' }));
  press('Save');
  await screen.findByText('Theirs');
  send.mockClear();
  storeElsewhere('Theirs', 'Their text');
  await screen.findByText('Their text');
  type('Title', 'Mine, typed on');
  await screen.findByText('Mine, typed on');
  press('Save');
  const [, keepText] = screen.getAllByText(catalogs['desktopWorkspace.keepMine'].ko);
  const [takeTitle] = screen.getAllByText(catalogs['desktopWorkspace.takeTheirs'].ko);
  fireEvent.click(keepText as HTMLElement);
  fireEvent.click(takeTitle as HTMLElement);
  expect(valuesOf()).toEqual(['Theirs', 'My text']);
  expect(send).not.toHaveBeenCalled();
  press('Save');
  await waitFor(() =>
    expect(send).toHaveBeenCalledWith({ text: 'My text' }, { title: 'Theirs', text: 'Their text' }),
  );
});

test('what was typed when the session ended comes back beside what others have stored since', async () => {
  const send = vi.fn<Send>(async ({ title = '' }) => ({ title, text: 'New' }));
  const { unmount } = showWidgets(<Form stored={{ title: 'Seats', text: 'Old' }} send={send} />);
  type('Title', 'Mine');
  keepUnsavedWork();
  unmount();

  open(send)('Seats', 'New');
  await waitFor(() => expect(valuesOf()).toEqual(['Mine', 'New']));
  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalledWith({ title: 'Mine' }, { title: 'Seats', text: 'New' }));
});

test("what was stored although its answer was lost isn't somebody else's change", async () => {
  const send = vi.fn<Send>(async ({ title = '' }) => ({ title, text: 'Old' }));
  const storeElsewhere = open(send.mockRejectedValueOnce(new Error('lost')));
  type('Title', 'Rows');
  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalledOnce());
  type('Title', 'Rows of seats');
  storeElsewhere('Rows', 'Old');
  press('Save');
  await waitFor(() =>
    expect(send).toHaveBeenCalledWith({ title: 'Rows of seats' }, { title: 'Rows', text: 'Old' }),
  );
});
