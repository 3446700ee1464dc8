/*
 * Draws the grip button of a row and registers it with the drag kit, with the record in `dragged`
 * as the data that drag events carry. The button is what starts a drag, while the row around it is
 * the node that counts as dragged.
 */
import { useDraggable } from '@dnd-kit/core';
import { IconGripVertical } from '@tabler/icons-react';
import { useCallback } from 'react';
import type { TestCase, TestCaseSection } from '../../core/data/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RowButton } from './row-button.tsx';

export type Dragged =
  | { kind: 'section'; section: TestCaseSection }
  | { kind: 'testCase'; testCase: TestCase; sectionId: string | null };

type Props = { id: string; dragged: Dragged; disabled: boolean; isReachable: boolean };

/** The only place of a row from which it can be dragged, by pointer or by keyboard. */
export function DragHandle({ id, dragged, disabled, isReachable }: Props) {
  const { t } = useTranslation();
  const { setNodeRef, setActivatorNodeRef, listeners, attributes } = useDraggable({
    id,
    data: dragged,
    disabled,
  });
  // A stable callback matters here: with a new one on each render, React would detach the ref with
  // null and attach it again every time.
  const connect = useCallback(
    (handle: HTMLButtonElement | null) => {
      setActivatorNodeRef(handle);
      // The row is the nearest ancestor with data-index. On unmount the handle is null, which
      // clears both nodes.
      setNodeRef(handle?.closest<HTMLElement>('[data-index]') ?? null);
    },
    [setNodeRef, setActivatorNodeRef],
  );
  return (
    <RowButton
      ref={connect}
      className="vostrel-testcase-tree__handle"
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
