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

type Props = { id: string; dragged: Dragged; disabled?: boolean; isReachable: boolean };

const handleClass = 'vostrel-testcase-tree__handle';

/** The only place of a row from which it can be dragged, by pointer or by keyboard; its room alone until drawn. */
export function DragHandle({ isDrawn, ...props }: Props & { isDrawn: boolean }) {
  return isDrawn ? <Handle {...props} /> : <span className={handleClass} />;
}

function Handle({ id, dragged, isReachable, ...props }: Props) {
  const { t } = useTranslation();
  const canDrag = useContext(CanDrag);
  const disabled = props.disabled || !canDrag[dragged.kind];
  const { setNodeRef, setActivatorNodeRef, listeners, attributes } = useDraggable({
    id,
    data: dragged,
    disabled,
  });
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
      aria-disabled={disabled}
      aria-describedby={attributes['aria-describedby']}
      {...listeners}
    >
      <IconGripVertical size={16} aria-hidden />
    </RowButton>
  );
}
