import { Box } from '@mantine/core';
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { type RowList, VirtualRows } from '../core/controls/rows/virtual-rows.tsx';
import type { ProjectSnapshot } from '../core/data/snapshots/snapshot-records.ts';
import { useTranslation } from '../core/language/use-translation.ts';

type SavedTestCase = ProjectSnapshot['testCases'][number];

type Props = {
  testCases: readonly SavedTestCase[];
  /** In sight at first. */
  currentId: string | null;
  /** Draws a button with this tab index. */
  children: (testCase: SavedTestCase, tabIndex: 0 | -1) => ReactNode;
};

const estimateHeight = () => 46;

/**
 * The test cases of a snapshot. There may be thousands, so that the Tab key stops at one and arrow keys lead to the
 * others, as in the tree of test cases.
 */
export function SavedTestCaseRows({ testCases, currentId, children }: Props) {
  const { t } = useTranslation();
  const rows = useMemo(() => testCases.map((testCase) => ({ key: testCase.id, testCase })), [testCases]);
  const list = useRef<RowList>(null);
  const [atId, setAtId] = useState(currentId ?? rows[0]?.key);
  const [firstId] = useState(currentId);
  useLayoutEffect(() => {
    if (firstId) list.current?.reveal(firstId);
  }, [firstId]);

  /** Whether the user is on the way to a row that may not be drawn yet. */
  const isMoving = useRef(false);
  useLayoutEffect(() => {
    if (!isMoving.current) return;
    isMoving.current = false;
    const row = list.current?.area()?.querySelector(`[data-index="${list.current.indexOf(atId ?? '')}"]`);
    row?.querySelector('button')?.focus();
  }, [atId]);
  const move = (event: KeyboardEvent) => {
    const at = list.current?.indexOf(atId ?? '') ?? 0;
    const places: Record<string, number> = {
      ArrowUp: at - 1,
      ArrowDown: at + 1,
      Home: 0,
      End: rows.length - 1,
    };
    const next = rows[places[event.key] ?? -1];
    if (!next) return;
    event.preventDefault();
    isMoving.current = next.key !== atId;
    setAtId(next.key);
  };

  return (
    <VirtualRows
      role="list"
      aria-label={t('snapshots.testCases.title')}
      listRef={list}
      rows={rows}
      estimateHeight={estimateHeight}
      // Room for the ring around the button that has the focus.
      lead={2}
      pinnedKeys={[atId]}
      areaProps={{ className: 'vostrel-snapshots__case-rows', onKeyDown: move }}
      renderRow={({ key, testCase }) => (
        <Box className="vostrel-snapshots__case-row" onFocus={() => setAtId(key)}>
          {children(testCase, key === atId ? 0 : -1)}
        </Box>
      )}
    />
  );
}
