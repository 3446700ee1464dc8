/*
 * Renders a single drawer on the right whose heading and body switch together between a saved
 * design and saved test cases. The caller owns the selection: closing merges nothingOpen into it,
 * and choosing a test case merges only testCaseId. Whether the drawer is open follows the live
 * selection, but what it draws comes from a local copy of the last open one.
 */
import { Drawer } from '@mantine/core';
import { useState } from 'react';
import type { ProjectSnapshotSummary } from '../core/data/snapshots/snapshot-records.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { SavedDesign, SavedDesignHeading } from './saved-design.tsx';
import { SavedTestCases, SavedTestCasesHeading } from './saved-test-cases.tsx';
import { nothingOpen, type SnapshotSelection } from './snapshot-selection.ts';

type Props = {
  projectId: string;
  selection: SnapshotSelection;
  setSelection: (selection: Partial<SnapshotSelection>) => void;
  /** The listed snapshots, which give a design's title while the design is still being read. */
  snapshots: readonly ProjectSnapshotSummary[] | undefined;
  openTestCase?: (snapshotId: string, testCaseId: string) => void;
};

/** One drawer for saved designs and test cases, so that it stays open when the user goes from one to the other. */
export function SnapshotDrawer({ projectId, selection, setSelection, snapshots, openTestCase }: Props) {
  const { t } = useTranslation();
  const { drawer, designId } = selection;
  // A snapshot id alone opens nothing. With one set, 'testcases' opens at once, while 'design'
  // stays closed until designId is set too.
  const opened =
    selection.snapshotId !== null && (drawer === 'testcases' || (drawer !== null && designId !== null));
  // The content stays visible while the drawer closes.
  const [shown, setShown] = useState(selection);
  // Setting state while rendering makes React repeat this render at once. The repeat sees the same
  // selection object, so the comparison by identity ends it after one extra pass. On closing,
  // opened is false and the copy keeps its old ids.
  if (opened && shown !== selection) setShown(selection);
  const { snapshotId, testCaseId } = shown;
  const place = { projectId, snapshotId: snapshotId ?? '' };
  const design = { ...place, designId: shown.designId ?? '' };
  const isDesign = shown.drawer === 'design';
  // Undefined while the list is unread, and also when the snapshot is not among those given or has
  // no diagram.
  const listedTitle = snapshots
    ?.find(({ id }) => id === snapshotId)
    ?.diagram?.designs.find(({ id }) => id === shown.designId)?.title;

  return (
    <Drawer
      className="vostrel-snapshots__drawer"
      opened={opened}
      onClose={() => setSelection(nothingOpen)}
      position="right"
      size="min(880px, 100vw)"
      title={
        isDesign ? (
          <SavedDesignHeading {...design} listedTitle={listedTitle} />
        ) : (
          <SavedTestCasesHeading {...place} testCaseId={testCaseId} />
        )
      }
      closeButtonProps={{ 'aria-label': t('common.close') }}
    >
      {isDesign ? (
        <SavedDesign {...design} openTestCase={openTestCase} />
      ) : (
        <SavedTestCases
          {...place}
          testCaseId={testCaseId}
          setTestCaseId={(chosen) => setSelection({ testCaseId: chosen })}
        />
      )}
    </Drawer>
  );
}
