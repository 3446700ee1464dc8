/*
 * Checks how a choice of designs and rules is brought in line with the project: what is gone is
 * dropped, designs without a line among the chosen are counted, and rules follow the designs. Both
 * tables work on the same three designs, in which r2 and r3 are each linked twice.
 */
import { expect, test } from 'vitest';
import type { Design } from '../../core/data/designs/design-records.ts';
import { chosenContext, rulesAfterDesigns } from './generation-context.ts';

const design = (id: string, ...ruleIds: string[]) => ({ id, ruleIds }) as Design;
const designs = [design('a', 'r1', 'r2'), design('b', 'r3'), design('c', 'r2', 'r3')];
const rules = ['r1', 'r2', 'r3'].map((id) => ({ id }) as never);
const line = (sourceDesignId: string, targetDesignId: string) =>
  ({ sourceDesignId, targetDesignId }) as never;

// In the fourth row both lines touch c, which is not chosen, so a and b count as two apart; a
// single living design counts as none.
test.each([
  [['a'], [], 0],
  [['a', 'b'], [], 2],
  [['a', 'b', 'c'], [line('a', 'b')], 1],
  [['a', 'b'], [line('a', 'c'), line('c', 'b')], 2],
  [['a', 'deleted'], [], 0],
])('of the designs %j some lie apart', (designIds, connections, count) => {
  const context = chosenContext(
    { designs, rules, connections },
    { designIds, ruleIds: ['r1', 'r3', 'gone'] },
  );
  expect(context.disconnectedCount).toBe(count);
  expect(context.designIds).not.toContain('deleted');
  expect(context.ruleIds).not.toContain('gone');
});

test('a rule that was taken out comes back only with a new design that links it', () => {
  const steps: [from: string[], ruleIds: string[], to: string[], result: string[]][] = [
    [[], [], ['a'], ['r1', 'r2']],
    [['a'], ['r1'], ['a', 'b'], ['r1', 'r3']],
    [
      ['a', 'b'],
      ['r1', 'r3'],
      ['a', 'b', 'c'],
      ['r1', 'r3', 'r2'],
    ],
    [
      ['a', 'b', 'c'],
      ['r1', 'r3', 'r2'],
      ['b', 'c'],
      ['r3', 'r2'],
    ],
    [['b'], ['r3'], [], []],
  ];
  // Each step brings its own input, and toEqual checks order too: r2 comes back through c, behind
  // r3.
  for (const [designIds, ruleIds, next, result] of steps) {
    expect(rulesAfterDesigns(designs, { designIds, ruleIds }, next)).toEqual(result);
  }
});
