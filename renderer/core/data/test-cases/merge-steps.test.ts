import { expect, test } from 'vitest';
import { mergeSteps } from './merge-steps.ts';

type Step = { id?: string; title?: string };

/** Steps written as "id title"; a new one has no id yet. */
const read = (text: string): Step[] =>
  text.split(', ').map((entry) => {
    const [id, title] = entry.split(' ');
    return id === 'new' ? { title } : { id, title };
  });
const write = (steps: Step[] | undefined) =>
  steps?.map(({ id = 'new', title }) => `${id} ${title}`).join(', ');
const seen = read('1 Open, 2 Type, 3 Send');

test.each([
  [
    'different steps',
    '1 Start, 2 Type, new Wait',
    '1 Open, 2 Write, 4 Look, 3 Send',
    '1 Start, 2 Write, new Wait, 4 Look',
  ],
  [
    'the order, and a step added',
    '3 Send, 1 Open, 2 Type',
    '1 Open, 4 Look, 2 Type, 3 Send',
    '3 Send, 1 Open, 4 Look, 2 Type',
  ],
  [
    'the same, as when a reply was lost',
    '1 Open, 3 Send, new Wait',
    '1 Open, 3 Send, 4 Wait',
    '1 Open, 3 Send, 4 Wait',
  ],
])('two changes come together: %s', (_name, mine, theirs, merged) => {
  expect(write(mergeSteps({ seen, mine: read(mine), theirs: read(theirs) }))).toBe(merged);
});

test.each([
  [
    'both have written it',
    '1 Open, 2 Mine, 3 Send',
    '1 Open, 2 Theirs, 3 Send, 4 New',
    '1 Open, 2 Mine, 3 Send, 4 New',
    '1 Open, 2 Theirs, 3 Send, 4 New',
  ],
  ['it is gone', '1 Open, 2 Mine, 3 Send', '1 Open, 3 Send', '1 Open, new Mine, 3 Send', '1 Open, 3 Send'],
  [
    'both have moved it',
    '2 Type, 1 Open, 3 Send',
    '1 Open, 3 Send, 2 Type',
    '2 Type, 1 Open, 3 Send',
    '1 Open, 3 Send, 2 Type',
  ],
])('a step is for the user to decide when %s', (_name, mine, theirs, ifMine, ifTheirs) => {
  const change = { seen, mine: read(mine), theirs: read(theirs) };
  expect(mergeSteps(change)).toBeUndefined();
  expect(write(mergeSteps(change, 'mine'))).toBe(ifMine);
  expect(write(mergeSteps(change, 'theirs'))).toBe(ifTheirs);
});

test('designs of a step come together with what is written there', () => {
  const step = (title: string, ...designIds: string[]) => ({ id: '1', title, designIds });
  const change = { seen: [step('Open', 'gone', 'home')], mine: [step('Start', 'gone', 'home', 'list')] };
  expect(mergeSteps({ ...change, theirs: [step('Open', 'home')] })).toEqual([step('Start', 'home', 'list')]);
});
