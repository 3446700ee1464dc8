/*
 * Chooses by the route between a test case within a snapshot, the snapshot's own page and the
 * list. The list and the snapshot's page share one selection object in the shell's view and change
 * it through `select`.
 */
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { useShell } from '../place/use-shell.ts';
import type { PanelProps } from './panel-props.ts';

const SnapshotList = lazyScreen(async () => (await import('../../snapshots/snapshot-list.tsx')).SnapshotList);
const SnapshotDetail = lazyScreen(
  async () => (await import('../../snapshots/snapshot-detail.tsx')).SnapshotDetail,
);
const SnapshotTestCasePage = lazyScreen(
  async () => (await import('../../snapshots/snapshot-test-case-page.tsx')).SnapshotTestCasePage,
);

export function SnapshotsPanel({ project, route }: PanelProps) {
  const { state, moves, navigateInWorkspace } = useShell();
  const screen = { projectId: project.id, navigate: navigateInWorkspace };
  const { snapshotSelection } = state.view;
  // Builds the whole selection from a partial change, so setting only `testCaseId` keeps the
  // snapshot, drawer and design as they were.
  const select = (selection: Partial<typeof snapshotSelection>) =>
    moves.select({ snapshotSelection: { ...snapshotSelection, ...selection } });

  // Must come before the split below: the target `/projects/p1/snapshots/n1/testcases/t1` would
  // give `n1/testcases/t1`, which is not an id.
  if (route?.snapshotId && route.snapshotTestCaseId)
    return (
      <SnapshotTestCasePage {...screen} snapshotId={route.snapshotId} testCaseId={route.snapshotTestCaseId} />
    );
  // The route of a snapshot's page has no `snapshotId`; only its path names the snapshot.
  const snapshotId = route?.target.split('/snapshots/')[1];
  // Without a route, or with one that has no such path, the id is undefined and the list follows.
  // The piece cut from the path is still encoded, hence the decoding for the page: `n%201` becomes
  // `n 1`.
  if (snapshotId)
    return (
      <SnapshotDetail
        key={snapshotId}
        {...screen}
        snapshotId={decodeURIComponent(snapshotId)}
        selectedTestCaseId={snapshotSelection.testCaseId}
        setSelectedTestCaseId={(testCaseId) => select({ testCaseId })}
      />
    );
  return (
    <SnapshotList
      {...screen}
      selection={snapshotSelection}
      setSelection={select}
      openTestCase={(id, testCaseId) =>
        select({ snapshotId: id, testCaseId, drawer: 'testcases', designId: null })
      }
    />
  );
}
