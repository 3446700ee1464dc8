/*
 * Shows one page of a project's snapshots as cards, together with a page control and the drawer
 * for their contents. The caller holds the selection: cards, page control and drawer change it
 * through setSelection, and it comes back as a prop that decides which page is read, which design
 * is marked and what the drawer shows. Opening a whole snapshot goes through navigate instead.
 */
import { Button, Card, Stack } from '@mantine/core';
import { useState } from 'react';
import { PageControl } from '../core/controls/page-control.tsx';
import { DetailPage } from '../core/controls/pages/detail-page.tsx';
import { PageHeading } from '../core/controls/pages/page-heading.tsx';
import { EmptyState } from '../core/controls/states/empty-state.tsx';
import { useSnapshots } from '../core/data/snapshots/snapshots.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { SnapshotCard } from './snapshot-card.tsx';
import { SnapshotDrawer } from './snapshot-drawer.tsx';
import { SnapshotReading } from './snapshot-reading.tsx';
import { nothingOpen, type SnapshotSelection } from './snapshot-selection.ts';
import './snapshots.css';

type Props = {
  projectId: string;
  selection: SnapshotSelection;
  /** Merges the given fields into the selection. */
  setSelection: (selection: Partial<SnapshotSelection>) => void;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
  /** Without it a saved test case opens in a window of its own. */
  openTestCase?: (snapshotId: string, testCaseId: string) => void;
};

export function SnapshotList({ projectId, selection, setSelection, navigate, openTestCase }: Props) {
  const { t } = useTranslation();
  // A page of 0 or -3 is read as page 1. There is no upper limit here.
  const page = Math.max(1, selection.page);
  const query = useSnapshots(projectId, page);
  // Both are undefined until data arrives. Undefined snapshots show SnapshotReading, while an
  // empty array shows the card for an empty list, so the two never appear together.
  const { data: snapshots, pagination } = query.data ?? {};
  // Keeps the number of pages while another page is being read.
  const [totalPages, setTotalPages] = useState(pagination?.totalPages);
  // Sets state while rendering only if the count differs, so it settles after one repeat. With 5
  // pages known, going from page 2 to 3 leaves the control at 5 while pagination is undefined.
  if (pagination && pagination.totalPages !== totalPages) setTotalPages(pagination.totalPages);
  // Null while test cases are open, so that no card marks a design then.
  const openDesign = selection.drawer === 'design' ? selection : null;

  // Selecting a design writes all four drawer fields, and showing test cases or changing the page
  // starts from nothingOpen, so no id of another snapshot stays behind. nothingOpen has no page
  // field, which is why spreading it after the chosen page does not undo the choice.
  return (
    <DetailPage className="vostrel-snapshots">
      <PageHeading title={t('snapshots.list.title')} description={t('snapshots.list.description')} />
      {!snapshots && (
        <SnapshotReading query={query} failure="snapshots.list.loadError" heights={[280, 280, 280]} />
      )}
      {snapshots?.length === 0 && (
        <Card withBorder radius="md">
          <EmptyState
            title={t('snapshots.list.emptyTitle')}
            description={t('snapshots.list.emptyDescription')}
          >
            <Button variant="default" onClick={() => navigate(`/projects/${projectId}/workspace`)}>
              {t('snapshots.list.goToDesign')}
            </Button>
          </EmptyState>
        </Card>
      )}
      <Stack>
        {snapshots?.map((snapshot) => (
          <SnapshotCard
            key={snapshot.id}
            snapshot={snapshot}
            selectedDesignId={openDesign?.snapshotId === snapshot.id ? openDesign.designId : null}
            onOpen={() => navigate(`/projects/${projectId}/snapshots/${snapshot.id}`)}
            onSelectDesign={(designId) =>
              setSelection({ drawer: 'design', testCaseId: null, snapshotId: snapshot.id, designId })
            }
            onShowTestCases={() =>
              setSelection({ ...nothingOpen, snapshotId: snapshot.id, drawer: 'testcases' })
            }
          />
        ))}
      </Stack>
      <PageControl
        totalPages={totalPages}
        page={page}
        onChange={(chosen) => setSelection({ page: chosen, ...nothingOpen })}
      />
      <SnapshotDrawer
        projectId={projectId}
        selection={selection}
        setSelection={setSelection}
        snapshots={snapshots}
        openTestCase={openTestCase}
      />
    </DetailPage>
  );
}
