import { useDraggable } from '@dnd-kit/core';
import { IconGripVertical } from '@tabler/icons-react';
import { createContext, useCallback, useContext } from 'react';
import type { TestCase, TestCaseSection } from '../../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { RowButton } from '../row-button.tsx';

export type Dragged =
  | { kind: 'section'; section: TestCaseSection }
  | { kind: 'testCase'; testCase: TestCase; sectionId: string | null };

/** What can be dragged now. Only the few handles that are drawn follow it, not every row. */
export const CanDrag = createContext<Record<Dragged['kind'], boolean>>({ section: false, testCase: false });

type Props = { id: string; dragged: Dragged; isReachable: boolean };

const handleClass = 'vostrel-testcase-tree__handle';

/**
 * The only place of a row from which it can be dragged, by pointer or by keyboard. Its room alone is there until it
 * is wanted, and where nothing can be moved.
 */
export function DragHandle({ isDrawn, ...props }: Props & { isDrawn: boolean }) {
  return isDrawn ? <HandleIfMovable {...props} /> : <span className={handleClass} />;
}

function HandleIfMovable(props: Props) {
  const canDrag = useContext(CanDrag);
  return canDrag[props.dragged.kind] ? <Handle {...props} /> : <span className={handleClass} />;
}

function Handle({ id, dragged, isReachable }: Props) {
  const { t } = useTranslation();
  const { setNodeRef, setActivatorNodeRef, listeners, attributes } = useDraggable({ id, data: dragged });
  const connect = useCallback(
    (handle: HTMLButtonElement | null) => {
      setActivatorNodeRef(handle);
      setNodeRef(handle?.closest<HTMLElement>('[data-index]') ?? null);
    },
    [setNodeRef, setActivatorNodeRef],
  );
  return (
    <RowButton
      ref={connect}
      className={handleClass}
      label={t('common.dragHandle')}
      isReachable={isReachable}
      isQuiet
      aria-describedby={attributes['aria-describedby']}
      {...listeners}
    >
      <IconGripVertical size={16} aria-hidden />
    </RowButton>
  );
}
