import { Box } from '@mantine/core';
import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { type RowList, VirtualRows } from '../core/controls/rows/virtual-rows.tsx';
import type { ProjectSnapshot } from '../core/data/snapshots/snapshot-records.ts';

type SavedTestCase = ProjectSnapshot['testCases'][number];

type Props = {
  testCases: readonly SavedTestCase[];
  /** In sight at first. */
  currentId: string | null;
  children: (testCase: SavedTestCase) => ReactNode;
};

const estimateHeight = () => 46;

/** The test cases of a snapshot, of which there may be thousands. */
export function SavedTestCaseRows({ testCases, currentId, children }: Props) {
  const rows = useMemo(() => testCases.map((testCase) => ({ key: testCase.id, testCase })), [testCases]);
  const list = useRef<RowList>(null);
  const [focusedId, setFocusedId] = useState<string>();
  const [firstId] = useState(currentId);
  useLayoutEffect(() => {
    if (firstId) list.current?.reveal(firstId);
  }, [firstId]);
  return (
    <VirtualRows
      role="list"
      listRef={list}
      rows={rows}
      estimateHeight={estimateHeight}
      pinnedKeys={[focusedId, currentId ?? undefined]}
      areaProps={{ className: 'vostrel-snapshots__case-rows' }}
      renderRow={({ testCase }) => (
        <Box className="vostrel-snapshots__case-row" onFocus={() => setFocusedId(testCase.id)}>
          {children(testCase)}
        </Box>
      )}
    />
  );
}
