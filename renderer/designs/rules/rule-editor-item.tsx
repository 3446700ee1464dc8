/*
 * Draws one rule as a sortable row with a drag handle, its description and a delete button. The
 * whole row is measured and moved, but only the handle starts a drag, as the listeners and the
 * activator ref sit on it. While the editor is busy, both dragging and deleting are off.
 */
import { useSortable } from '@dnd-kit/sortable';
import { CSS } from '@dnd-kit/utilities';
import { ActionIcon, Tooltip } from '@mantine/core';
import { IconGripVertical, IconTrash } from '@tabler/icons-react';
import { useTranslation } from '../../core/language/use-translation.ts';
import { type EditedRule, groupOf } from './rule-list.ts';

type Props = { rule: EditedRule; isBusy: boolean; onDelete: (id: string) => void };

export function RuleEditorItem({ rule, isBusy, onDelete }: Props) {
  const { t } = useTranslation();
  // The data is read back when another rule is dragged over this one: the type makes findTarget
  // prefer it to its group, and the groupId, null without a group, says which group the dragged
  // rule would join.
  const { setNodeRef, setActivatorNodeRef, attributes, listeners, transform, transition, isDragging } =
    useSortable({ id: rule.id, data: { type: 'rule', groupId: groupOf(rule) }, disabled: isBusy });
  return (
    <div
      ref={setNodeRef}
      className="vostrel-rule-editor__item"
      data-dragging={isDragging || undefined}
      style={{ transform: CSS.Translate.toString(transform), transition }}
    >
      <ActionIcon
        {...attributes}
        {...listeners}
        ref={setActivatorNodeRef}
        variant="subtle"
        color="gray"
        className="vostrel-rule-editor__handle"
        aria-label={`${t('common.dragHandle')}: ${rule.description}`}
        // Escape puts the rule back and leaves the dialog open.
        data-mantine-stop-propagation={isDragging}
      >
        <IconGripVertical size={16} aria-hidden />
      </ActionIcon>
      <span className="vostrel-rule-editor__description">{rule.description}</span>
      <Tooltip label={t('common.delete')}>
        <ActionIcon
          variant="subtle"
          color="red"
          disabled={isBusy}
          aria-label={`${t('common.delete')}: ${rule.description}`}
          onClick={() => onDelete(rule.id)}
        >
          <IconTrash size={16} aria-hidden />
        </ActionIcon>
      </Tooltip>
    </div>
  );
}
