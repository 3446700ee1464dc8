import { useState } from 'react';
import type { FlowChartSnapshot } from '../../core/data/designs/flow-chart-snapshots.ts';

/** Which design of an archive is open, and which of its test cases. It starts over with each opening. */
export function useArchiveSelection(
  snapshot: FlowChartSnapshot | undefined,
  opened: boolean,
  initialDesignId: string | null,
) {
  const [designId, setDesignId] = useState(initialDesignId);
  const [testCaseId, setTestCaseId] = useState<string | null>(null);
  const [wasOpened, setWasOpened] = useState(opened);
  if (opened !== wasOpened) {
    setWasOpened(opened);
    if (opened) {
      setDesignId(initialDesignId);
      setTestCaseId(null);
    }
  }
  const design = snapshot?.designs.find(({ id }) => id === designId);
  const testCase = design?.testCases.find(({ id }) => id === testCaseId);
  return { designId, design, testCaseId, testCase, setDesignId, setTestCaseId };
}

export type ArchiveSelection = ReturnType<typeof useArchiveSelection>;
