import { Text } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import { AddButtons } from './add-buttons.tsx';
import type { RowActions } from './tree-actions.ts';

export type EmptyReason = 'search' | 'designs' | 'nothing';

type Props = {
  /** Why there are no rows; absent when there are some. */
  emptyBecause?: EmptyReason;
  canAdd: boolean;
  sectionId: string | null;
  isFormOpen: boolean;
  setFormOpen: (isOpen: boolean) => void;
  actions: RowActions;
};

const emptyTexts = {
  search: ['testcases.noSearchResults.title', 'testcases.noSearchResults.description'],
  designs: ['testcases.designFiltered.emptyTitle', 'testcases.designFiltered.emptyDescription'],
  nothing: ['testcases.empty.title', 'testcases.empty.description'],
} as const;

/**
 * What follows the last row. The form stays mounted when the first test case appears above it, or a title that is
 * refused would be lost.
 */
export function TreeEnd({ emptyBecause, canAdd, sectionId, isFormOpen, setFormOpen, actions }: Props) {
  const { t } = useTranslation();
  const [title, description] = emptyBecause ? emptyTexts[emptyBecause] : [];
  return (
    <div className={`vostrel-testcase-tree__end${emptyBecause ? ' vostrel-testcase-tree__empty' : ''}`}>
      <div hidden={!emptyBecause}>
        <Text fw={600}>{title && t(title)}</Text>
        <Text size="sm" c="dimmed" mt={4}>
          {description && t(description)}
        </Text>
      </div>
      {canAdd && emptyBecause !== 'search' && (
        <AddButtons
          {...actions}
          sectionId={sectionId}
          isFormOpen={isFormOpen}
          setFormOpen={setFormOpen}
          sectionLabel={emptyBecause && 'testcases.section.new'}
        />
      )}
    </div>
  );
}
