/*
 * Draws one group of the rule list as a drop zone: a header with the number of rules, then the
 * rules as sortable rows or a line saying that there are none. The section registers as a
 * droppable of type 'container' and carries its group id, which tells the drag handlers of the
 * enclosing DndContext where a rule would land. Nothing is changed here: a deletion goes out
 * through onDelete, and the shorter list comes back as props.
 */
import { useDroppable } from '@dnd-kit/core';
import { SortableContext, verticalListSortingStrategy } from '@dnd-kit/sortable';
import { Badge } from '@mantine/core';
import { IconFolder } from '@tabler/icons-react';
import { useMemo } from 'react';
import type { useNextRow } from '../../core/controls/focus/use-next-row.ts';
import { RowsInSight } from '../../core/controls/rows/rows-in-sight.tsx';
import { ruleEditorContainerId } from '../../core/data/designs/rule-editor-batch.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RuleEditorItem } from './rule-editor-item.tsx';
import type { EditedRule } from './rule-list.ts';

export type RuleContainer = { groupId: string | null; title: string; isNew?: boolean };

type Props = RuleContainer & {
  rules: EditedRule[];
  isBusy: boolean;
  rowProps: ReturnType<typeof useNextRow>;
  onDelete: (id: string) => void;
};

/**
 * Stands outside the component so that RowsInSight gets the same function on each render.
 */
const estimateHeight = () => 40;

export function RuleEditorGroupContainer(props: Props) {
  const { groupId, title, isNew, rules, isBusy, rowProps, onDelete } = props;
  const { t } = useTranslation();
  // A drag draws this component again with the same props; the rows then stay the same array.
  const rows = useMemo(() => rules.map((rule) => ({ key: rule.id, rule })), [rules]);
  // The group needs a drop target of its own, since an empty one has no rule to drop on.
  const { setNodeRef, isOver, over } = useDroppable({
    id: ruleEditorContainerId(groupId),
    data: { type: 'container', groupId },
  });
  // Over one of its rules, the drag reports that rule's id and isOver is false, so the group looks
  // for the id among its own rules to stay marked.
  const isTarget = isOver || rules.some(({ id }) => id === over?.id);
  return (
    <section
      ref={setNodeRef}
      className="vostrel-rule-editor__group"
      data-new={isNew || undefined}
      data-over={isTarget || undefined}
      aria-label={title}
    >
      <header className="vostrel-rule-editor__group-header">
        <IconFolder size={16} aria-hidden />
        <span className="vostrel-rule-editor__group-title">{title}</span>
        <Badge variant="default" size="sm">
          {rules.length}
        </Badge>
      </header>
      <SortableContext items={rules} strategy={verticalListSortingStrategy}>
        {rules.length > 0 ? (
          <RowsInSight
            className="vostrel-rule-editor__items"
            rows={rows}
            estimateHeight={estimateHeight}
            renderRow={({ key, rule }) => (
              <div {...rowProps(key)}>
                <RuleEditorItem rule={rule} isBusy={isBusy} onDelete={onDelete} />
              </div>
            )}
          />
        ) : (
          <p className="vostrel-rule-editor__empty-group">{t('rules.group.empty')}</p>
        )}
      </SortableContext>
    </section>
  );
}
