import { arrayMove } from '@dnd-kit/sortable';
import type { RuleEditorContent } from '../../core/data/designs/rule-editor-batch.ts';
import type { RuleGroup } from '../../core/data/designs/rule-records.ts';
import { pastedTextToLines } from '../../core/data/pasted-text-to-lines.ts';

export type RuleList = Pick<RuleEditorContent, 'rules' | 'tempGroups'>;
export type EditedRule = RuleList['rules'][number];
export type GroupName = Pick<RuleGroup, 'id' | 'title'>;

const newId = (kind: 'temp' | 'temp-group') => `${kind}-${Date.now()}-${Math.random()}`;

const newRule = (description: string, ruleGroupId?: string): EditedRule => ({
  id: newId('temp'),
  description,
  ruleGroupId,
});

export const groupOf = ({ ruleGroupId }: EditedRule) => ruleGroupId ?? null;

/** A line such as "# Payment" opens a group for those that follow; every other line is a rule. */
export function addText(
  { rules, tempGroups }: RuleList,
  groups: readonly GroupName[],
  text: string,
): RuleList {
  const added: RuleList = { rules: [...rules], tempGroups: [...tempGroups] };
  let groupId: string | undefined;
  for (const line of pastedTextToLines(text)) {
    const title = /^#+\s+(.+)$/.exec(line)?.[1];
    if (title === undefined) {
      added.rules.push(newRule(line, groupId));
      continue;
    }
    let group = [...groups, ...added.tempGroups].find((known) => known.title === title);
    if (!group) {
      group = { id: newId('temp-group'), title };
      added.tempGroups.push(group);
    }
    groupId = group.id;
  }
  return added;
}

export function addOne(list: RuleList, text: string): RuleList {
  const description = pastedTextToLines(text).join(' ');
  return description ? { ...list, rules: [...list.rules, newRule(description)] } : list;
}

/** A group that somebody deleted meanwhile must not take its new rules out of sight. */
export function withoutLostGroups(list: RuleList, groups: readonly GroupName[]): RuleList {
  const known = new Set([...groups, ...list.tempGroups].map(({ id }) => id));
  const rules = list.rules.map((rule) =>
    known.has(rule.ruleGroupId ?? '') ? rule : { ...rule, ruleGroupId: undefined },
  );
  return { ...list, rules };
}

export type DropPlace = {
  groupId: string | null;
  /** The rule it was dropped on; none when it was dropped on the group as a whole. */
  ruleId?: string;
  isBelowMiddle: boolean;
};

/** Moves a rule; the list then follows the order of the groups. */
export function moveRule(
  rules: EditedRule[],
  groupIds: readonly (string | null)[],
  id: string,
  { groupId, ruleId, isBelowMiddle }: DropPlace,
): EditedRule[] {
  const moved = rules.find((rule) => rule.id === id);
  if (!moved) return rules;
  const target = rules.filter((rule) => groupOf(rule) === groupId);
  const over = target.findIndex((rule) => rule.id === ruleId);
  let arranged: EditedRule[];
  if (groupOf(moved) === groupId) {
    const from = target.indexOf(moved);
    const to = ruleId === undefined ? target.length - 1 : over;
    if (to < 0 || from === to) return rules;
    arranged = arrayMove(target, from, to);
  } else {
    const at = over < 0 ? target.length : over + Number(isBelowMiddle);
    arranged = target.toSpliced(at, 0, { ...moved, ruleGroupId: groupId ?? undefined });
  }
  return groupIds.flatMap((group) =>
    group === groupId ? arranged : rules.filter((rule) => rule !== moved && groupOf(rule) === group),
  );
}
