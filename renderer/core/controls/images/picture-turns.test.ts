/*
 * Drives the queue behind `askInTurn` with a fake observer whose entries the test delivers itself.
 * Four pictures take up all the lookups, so that the others can be seen, passed or given up before
 * any of them may ask.
 */
import { expect, test, vi } from 'vitest';
import { askInTurn } from './picture-turns.ts';

test('pictures in sight ask first, then near ones, and what was scrolled past or is gone not at all', async () => {
  /** Told by hand, as nothing is laid out here; a margin reaches beyond what is in sight. */
  const observers: { margin: string; tell: (entries: object[]) => void }[] = [];
  // Has to be in place before the first `askInTurn`, which creates the two observers that the
  // module then keeps.
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      observe() {}
      unobserve() {}
      constructor(tell: (entries: object[]) => void, { scrollMargin = '' }) {
        observers.push({ margin: scrollMargin, tell });
      }
    },
  );
  const asked: string[] = [];
  const answers: (() => void)[] = [];
  const pictures = Object.fromEntries(
    ['busy 1', 'busy 2', 'busy 3', 'busy 4', 'passed', 'near', 'gone', 'seen'].map((name) => {
      const picture = document.createElement('img');
      const ask = () => {
        asked.push(name);
        return new Promise<void>((resolve) => answers.push(resolve));
      };
      return [name, { picture, giveUp: askInTurn(picture, ask) }];
    }),
  );
  const tell = (isSight: boolean, isIntersecting: boolean, ...names: string[]) =>
    observers
      .find(({ margin }) => (margin === '0px') === isSight)
      ?.tell(names.map((name) => ({ target: pictures[name]?.picture, isIntersecting })));

  tell(true, true, 'busy 1', 'busy 2', 'busy 3', 'busy 4');
  tell(true, true, 'passed', 'gone', 'seen');
  tell(false, true, 'passed', 'near', 'gone', 'seen');
  // Out of sight and no longer near, this one still waits in the queue, but with both marks false
  // it is never picked.
  tell(true, false, 'passed');
  tell(false, false, 'passed');
  pictures.gone?.giveUp();
  expect(asked).toEqual(['busy 1', 'busy 2', 'busy 3', 'busy 4']);
  // Each answer frees a lookup only in a later microtask, hence the wait below. 'near' was drawn
  // before 'seen', yet asks after it because it was never in sight.
  for (const answer of answers) answer();
  await vi.waitFor(() => expect(asked.slice(4)).toEqual(['seen', 'near']));
});
