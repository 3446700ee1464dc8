/*
 * Renders the top row of the design panel: the title with its counts on the left, the actions on
 * the right. It keeps no state, so the counts, the refusal and the handlers all come from the
 * caller. A badge is left out when its count is zero.
 */
import { ActionIcon, Badge, Group, Title } from '@mantine/core';
import { IconTrash } from '@tabler/icons-react';
import type { ReactNode } from 'react';
import { RefusableButton } from '../../core/controls/refusable-button.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  designCount: number;
  selectedCount: number;
  /**
   * Text that is already translated, saying why no snapshot can be made now; undefined when
   * nothing stands in the way.
   */
  snapshotRefusal: string | undefined;
  onCreateSnapshot: () => void;
  /**
   * The delete button needs both this handler and at least one selected design; otherwise it isn't
   * rendered at all, rather than disabled.
   */
  onDeleteSelected?: () => void;
  isDeletingSelected: boolean;
  addMenu: ReactNode;
};

export function DesignPanelHeader({ designCount, selectedCount, snapshotRefusal, ...actions }: Props) {
  const { t } = useTranslation();
  const { onCreateSnapshot, onDeleteSelected, isDeletingSelected, addMenu } = actions;
  return (
    <Group justify="space-between" gap="xs">
      <Group gap="xs">
        <Title order={2} size="h4">
          {t('designs.title')}
        </Title>
        {designCount > 0 && <Badge variant="default">{t('designs.count', { count: designCount })}</Badge>}
        {selectedCount > 0 && <Badge>{t('designs.selectedCount', { count: selectedCount })}</Badge>}
      </Group>
      <Group gap="xs" data-design-selection-preserve>
        <RefusableButton variant="default" size="xs" refusal={snapshotRefusal} onClick={onCreateSnapshot}>
          {t('snapshots.create.button')}
        </RefusableButton>
        {selectedCount > 0 && onDeleteSelected && (
          <ActionIcon
            variant="default"
            size="md"
            c="red"
            aria-label={t('designs.delete.selected')}
            loading={isDeletingSelected}
            onClick={onDeleteSelected}
          >
            <IconTrash size={16} aria-hidden />
          </ActionIcon>
        )}
        {addMenu}
      </Group>
    </Group>
  );
}
