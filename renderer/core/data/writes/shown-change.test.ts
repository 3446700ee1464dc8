import { QueryClient } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import { changeRecord, editView } from '../cached-views.ts';
import { showChange, takeBackChange, takeInReading } from './shown-change.ts';

type View = { rows: { id: string; title: string; size?: number }[]; total: number };

const queryKey = ['rows'];
const stored: View = { rows: ['a', 'b', 'c'].map((id) => ({ id, title: `Old ${id}` })), total: 3 };

/** A view and writes that show at once; each answers how to have it refused. */
function openView() {
  const client = new QueryClient();
  client.setQueryData(queryKey, stored);
  const shown = () => client.getQueryData<View>(queryKey);
  async function write(edit: (view: View) => View) {
    const reply = Promise.withResolvers<void>();
    const mutation = client.getMutationCache().build(client, {
      mutationFn: () => reply.promise,
      onMutate: () => showChange(client, [queryKey], () => editView(client, queryKey, edit)),
      onError: (_error, _variables, change) => takeBackChange(client, change),
    });
    const outcome = mutation.execute(undefined).catch(() => {});
    await Promise.resolve();
    return () => {
      reply.reject(new Error('Refused'));
      return outcome;
    };
  }
  const change = (id: string, fields: object) =>
    write((view) => ({ ...view, rows: changeRecord(view.rows, id, (row) => ({ ...row, ...fields })) }));
  const remove = (id: string) =>
    write(({ rows, total }) => ({ rows: rows.filter((row) => row.id !== id), total: total - 1 }));
  return { client, shown, change, remove };
}

test('a refused change is taken back alone, and only where it still shows', async () => {
  const { shown, change, remove } = openView();
  const refuse = await change('a', { title: 'Refused', size: 1 });
  await change('a', { title: 'New a' });
  await change('b', { title: 'New b' });
  const refuseDeletion = await remove('b');
  await remove('c');
  await refuse();
  await refuseDeletion();
  const rows = [
    { id: 'a', title: 'New a' },
    { id: 'b', title: 'New b' },
  ];
  expect(shown()).toEqual({ rows, total: 2 });
});

test('what was refused first does not come back when the change after it is refused too', async () => {
  const { shown, change } = openView();
  const refusals = [await change('a', { title: 'One' }), await change('a', { title: 'Two' })];
  for (const refuse of refusals) await refuse();
  expect(shown()).toEqual(stored);
});

test('what others have written stays when a deletion is refused that had everything read again', async () => {
  const { client, shown, remove } = openView();
  const refuse = await remove('a');
  const rows = changeRecord(stored.rows, 'a', (row) => ({ ...row, title: 'Written elsewhere' }));
  await takeInReading(client, queryKey, async () => ({ ...stored, rows }));
  expect(shown()).toMatchObject({ rows: [{ id: 'b' }, { id: 'c' }], total: 2 });
  await refuse();
  expect(shown()).toEqual({ ...stored, rows });
});
