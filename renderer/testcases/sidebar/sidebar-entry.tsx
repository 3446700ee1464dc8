import { useDroppable } from '@dnd-kit/core';
import type { ReactNode } from 'react';
import { formatNumber } from '../../core/language/format-number.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  zone: string;
  label: string;
  /** Unknown until the lists have arrived. */
  count: number | undefined;
  isActive: boolean;
  icon: ReactNode;
  onSelect: () => void;
};

/** A fixed entry above the tree, which also takes drops. */
export function SidebarEntry({ zone, label, count, isActive, icon, onSelect }: Props) {
  const { language } = useTranslation();
  const { setNodeRef, isOver } = useDroppable({ id: zone });
  return (
    <button
      ref={setNodeRef}
      type="button"
      className="vostrel-testcase-sidebar__entry"
      aria-current={isActive || undefined}
      data-drag-over={isOver || undefined}
      onClick={onSelect}
    >
      {icon}
      <span className="vostrel-testcase-sidebar__label" data-cut>
        {label}
      </span>
      {count !== undefined && (
        <span className="vostrel-testcase-tree__count">{formatNumber(language, count)}</span>
      )}
    </button>
  );
}
