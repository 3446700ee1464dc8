import { useDraggable } from '@dnd-kit/core';
import { IconGripVertical } from '@tabler/icons-react';
import { createContext, useCallback, useContext } from 'react';
import type { TestCase, TestCaseSection } from '../../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { RowButton } from '../row-button.tsx';

export type Dragged =
  | { kind: 'section'; section: TestCaseSection }
  | { kind: 'testCase'; testCase: TestCase; sectionId: string | null };

/** What can be dragged now; as a context it redraws the few visible handles and not every row. */
export const CanDrag = createContext<Record<Dragged['kind'], boolean>>({ section: false, testCase: false });

type Props = { id: string; dragged: Dragged; isReachable: boolean };

const handleClass = 'vostrel-testcase-tree__handle';

/**
 * The only part of a row by which it can be dragged. Where it isn't drawn an empty space keeps its room, so that the
 * title doesn't move.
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
      subject={dragged.kind === 'section' ? dragged.section.title : dragged.testCase.title}
      isReachable={isReachable}
      isQuiet
      aria-describedby={attributes['aria-describedby']}
      {...listeners}
    >
      <IconGripVertical size={16} aria-hidden />
    </RowButton>
  );
}
