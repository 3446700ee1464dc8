/*
 * Shows the edited rules by group and lets them be dragged within a group or into another. A drag
 * goes through findTarget, which picks what it is over, and then arrange, which turns that into a
 * place and asks moveRule for the resulting list. The drop hands this list to onChange, while the
 * announcement for screen readers reads the position out of it, so both follow the same
 * calculation. The component keeps no copy of the rules: what is drawn is derived from the list in
 * its props.
 */
import {
  type CollisionDetection,
  closestCorners,
  DndContext,
  type DragEndEvent,
  PointerSensor,
  pointerWithin,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { sortableKeyboardCoordinates } from '@dnd-kit/sortable';
import { memo } from 'react';
import { noAnnouncements } from '../../core/controls/drag/no-announcements.ts';
import { PromptKeyboardSensor } from '../../core/controls/drag/prompt-keyboard-sensor.ts';
import { useNextRow } from '../../core/controls/focus/use-next-row.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { type RuleContainer, RuleEditorGroupContainer } from './rule-editor-group-container.tsx';
import { type EditedRule, type GroupName, groupOf, moveRule, type RuleList } from './rule-list.ts';

/** The rule under the pointer, else the group around it; from the keyboard what lies nearest. */
const findTarget: CollisionDetection = (drag) => {
  if (!drag.pointerCoordinates) return closestCorners(drag);
  const found = pointerWithin(drag);
  const isRule = ({ data }: (typeof found)[number]) => data?.droppableContainer.data.current?.type === 'rule';
  // The first entry becomes the drag's target, so rules go ahead of groups. For a group and a rule
  // the comparison gives 1 - 0 = 1, which puts the group second; entries of the same kind keep
  // their order.
  return found.toSorted((one, other) => Number(isRule(other)) - Number(isRule(one)));
};

type Drag = Pick<DragEndEvent, 'active' | 'over'>;

type Props = {
  list: RuleList;
  ruleGroups: readonly GroupName[];
  isBusy: boolean;
  /** Stays the same, or every key in the fields above would draw the rules again. */
  onChange: (rules: EditedRule[]) => void;
};

export const RuleEditorGroups = memo(function RuleEditorGroups(props: Props) {
  const { ruleGroups, isBusy, onChange } = props;
  const { rules, tempGroups } = props.list;
  const { t } = useTranslation();
  // The pointer has to travel 4 pixels before a drag begins, so a plain click on the handle moves
  // nothing.
  const sensors = useSensors(
    useSensor(PointerSensor, { activationConstraint: { distance: 4 } }),
    // Smooth scrolling would lag behind a quick second key, which would drop the rule at its old place.
    useSensor(PromptKeyboardSensor, {
      coordinateGetter: sortableKeyboardCoordinates,
      scrollBehavior: 'auto',
    }),
  );
  // This order is the one on screen and, through arrange, also that of the list after a move:
  // rules without a group, then the existing groups, then the new ones.
  const containers: RuleContainer[] = [
    { groupId: null, title: t('rules.group.none') },
    ...ruleGroups.map(({ id, title }) => ({ groupId: id, title })),
    ...tempGroups.map(({ id, title }) => ({
      groupId: id,
      title: `${title} (${t('rules.editor.newGroup')})`,
      isNew: true,
    })),
  ];

  // Each rule's group must be among the containers. Another group id would match none of them
  // here, and moveRule, which builds its result from the same ids, would leave the rule out.
  const groups = containers.map((container) => ({
    ...container,
    rules: rules.filter((rule) => groupOf(rule) === container.groupId),
  }));
  // The ids follow the order on screen, since the list itself may still have rules of several
  // groups mixed.
  const rowProps = useNextRow(groups.flatMap((group) => group.rules.map(({ id }) => id)));

  /** The list with a dragged rule where it would be dropped now. */
  const arrange = ({ active, over }: Drag) => {
    const target = over?.data.current;
    // Without a target, or when something other than a rule is dragged, there is no new list: drop
    // then changes nothing and tellPlace stays silent.
    if (!over || !target || active.data.current?.type !== 'rule') return undefined;
    const top = active.rect.current.translated?.top ?? 0;
    // The top edge of the dragged rule is held against the middle of the target. With a target at
    // 100 that is 40 high the middle is 120, so a top of 125 counts as below. moveRule uses this
    // only for a rule that comes from another group.
    const place = {
      groupId: target.groupId ?? null,
      ruleId: target.type === 'rule' ? String(over.id) : undefined,
      isBelowMiddle: top > over.rect.top + over.rect.height / 2,
    };
    const groupIds = containers.map(({ groupId }) => groupId);
    return moveRule(rules, groupIds, String(active.id), place);
  };
  const drop = (drag: Drag) => {
    const arranged = arrange(drag);
    if (arranged) onChange(arranged);
  };
  const tellPlace = (drag: Drag) => {
    const arranged = arrange(drag) ?? [];
    const moved = arranged.find(({ id }) => id === drag.active.id);
    const group = moved && containers.find(({ groupId }) => groupId === groupOf(moved));
    if (!group) return undefined;
    // Both values come from the arranged list, so indexOf finds the rule even where moveRule has
    // made a copy of it for its new group. The index starts at 0, the spoken position at 1.
    const index = arranged.filter((rule) => groupOf(rule) === group.groupId).indexOf(moved);
    return `${t('testcases.dropTarget', { section: group.title })} (${index + 1})`;
  };

  return (
    <DndContext
      sensors={sensors}
      collisionDetection={findTarget}
      onDragEnd={drop}
      accessibility={{
        announcements: { ...noAnnouncements, onDragOver: tellPlace },
        screenReaderInstructions: { draggable: t('caseTree.dragInstructions') },
      }}
    >
      {groups.map((group) => (
        <RuleEditorGroupContainer
          key={group.groupId}
          {...group}
          isBusy={isBusy}
          rowProps={rowProps}
          onDelete={(id) => onChange(rules.filter((rule) => rule.id !== id))}
        />
      ))}
    </DndContext>
  );
});
