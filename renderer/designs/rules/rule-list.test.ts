/*
 * Checks the pure functions behind the rule editor: reading pasted text into rules and groups,
 * adding a single rule, and moving one by drag. Ids of added rules are made at random, so the
 * results are compared by text and group title.
 */
import { expect, test } from 'vitest';
import { addOne, addText, type EditedRule, moveRule, type RuleList } from './rule-list.ts';

const empty: RuleList = { rules: [], tempGroups: [] };
const payment = { id: 'g1', title: 'Payment' };

/** Each rule with its group's title. */
const read = ({ rules, tempGroups }: RuleList) =>
  rules.map(({ description, ruleGroupId }) => {
    const group = [payment, ...tempGroups].find(({ id }) => id === ruleGroupId);
    return group ? `${group.title}: ${description}` : description;
  });

test('headings open groups, which later texts find again', () => {
  // Titles are compared exactly, so "payment" opens a new group beside "Payment". "#tag" has no
  // space after the sign and "##" no title, so both become rules of the group opened last.
  const first = addText(empty, [payment], 'a\n# New\nb\n## Payment\nc\n# payment\nd\n#tag\n##');
  expect(read(first)).toEqual(['a', 'New: b', 'Payment: c', 'payment: d', 'payment: #tag', 'payment: ##']);
  // The second text starts without a group, although the first one ended in "payment". "New" is
  // found among the temporary groups and isn't added again.
  const second = addText(first, [payment], 'e\n# New\nf');
  expect(read(second).slice(-2)).toEqual(['e', 'New: f']);
  expect(second.tempGroups.map(({ title }) => title)).toEqual(['New', 'payment']);
});

test.each([
  ['one<br>two', ['one', 'two']],
  ['<P class="x">one</P><li>two  <b>three</b></li>', ['one', 'two three']],
  ['&lt;i&gt;one&lt;/i&gt; &amp; two\r\n\u200B\u00AD<span></span>', ['one & two']],
  ['1 < 2 and 3 > 2 </textarea>', ['1 < 2 and 3 > 2 </textarea>']],
])('markup of pasted text %j', (text, lines) => {
  expect(read(addText(empty, [], text))).toEqual(lines);
  // The same text gives one rule per line through addText, but a single rule with the lines joined
  // by spaces through addOne.
  expect(read(addOne(empty, text))).toEqual([lines.join(' ')]);
});

test('a dropped rule lands where it was let go', () => {
  const rule = (id: string, ruleGroupId?: string): EditedRule => ({ id, description: id, ruleGroupId });
  // Without a group there are a, b and c; g1 holds x and y. A move puts the ungrouped rules first,
  // as null leads the group ids.
  const rules = [rule('x', 'g1'), rule('a'), rule('y', 'g1'), rule('b'), rule('c')];
  const drop = (id: string, groupId: string | null, ruleId?: string, isBelowMiddle = false) =>
    moveRule(rules, [null, 'g1'], id, { groupId, ruleId, isBelowMiddle })
      .map((moved) => moved.id)
      .join('');
  expect(drop('a', null)).toBe('bcaxy');
  expect(drop('c', null, 'a')).toBe('cabxy');
  expect(drop('a', 'g1')).toBe('bcxya');
  expect(drop('a', 'g1', 'x')).toBe('bcaxy');
  expect(drop('a', 'g1', 'x', true)).toBe('bcxay');
  // In the group a, b, c the rule b has index 1; below its middle y goes in at 2, which gives a,
  // b, y, c, and x remains in g1.
  expect(drop('y', null, 'b', true)).toBe('abycx');
  // As c is already last in its group, the list comes back untouched, with its groups still mixed.
  expect(drop('c', null)).toBe('xaybc');
});
