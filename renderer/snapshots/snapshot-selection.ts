/** What is open in the list of snapshots. */
export type SnapshotSelection = {
  page: number;
  snapshotId: string | null;
  drawer: 'design' | 'testcases' | null;
  designId: string | null;
  testCaseId: string | null;
};

export const nothingOpen = { snapshotId: null, drawer: null, designId: null, testCaseId: null };
