import { DragOverlay } from '@dnd-kit/core';
import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from '../../../core/language/use-translation.ts';

type Props = {
  icon: ReactNode;
  code?: string;
  title: string;
  /** The section where it would land; nothing over its own place. */
  destination?: string;
};

/** The card that follows the pointer while something is dragged. */
export function DragCard({ icon, code, title, destination }: Props) {
  const { t } = useTranslation();
  return createPortal(
    <DragOverlay dropAnimation={null} style={{ pointerEvents: 'none' }}>
      <div className="vostrel-testcase-tree__card">
        {icon}
        {code && <span className="vostrel-testcase-tree__code">{code}</span>}
        <span className="vostrel-testcase-tree__case-title">{title}</span>
        {destination && (
          <span className="vostrel-testcase-tree__hint">
            {t('testcases.dropTarget', { section: destination })}
          </span>
        )}
      </div>
    </DragOverlay>,
    document.body,
  );
}
