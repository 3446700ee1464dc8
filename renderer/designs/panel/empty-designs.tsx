import { Button } from '@mantine/core';
import type { ReactNode } from 'react';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  /** Designs may well exist, but none carries the chosen tags. */
  isFiltered: boolean;
  onClearFilter?: () => void;
  addMenu: ReactNode;
};

/** Stands where the canvas has nothing to show, with the way on. */
export function EmptyDesigns({ isFiltered, onClearFilter, addMenu }: Props) {
  const { t } = useTranslation();
  if (!isFiltered) {
    return (
      <EmptyState title={t('designs.empty.title')} description={t('designs.empty.description')}>
        {addMenu}
      </EmptyState>
    );
  }
  return (
    <EmptyState title={t('designs.empty.filtered')}>
      {onClearFilter && (
        <Button variant="default" onClick={onClearFilter}>
          {t('workspace.tags.clearFilter')}
        </Button>
      )}
    </EmptyState>
  );
}
