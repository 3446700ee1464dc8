/*
 * Shows an archived flow in a drawer and lets the reader go down to a design and on to a test
 * case. The drawer loads the snapshot and holds the selection; Archive picks the view from it and
 * changes it through the setters. Content, failure and loader exclude each other, and the title
 * follows the deepest thing that was found.
 */
import { Alert, Center, Drawer, Loader } from '@mantine/core';
import type { FlowChartSnapshot } from '../../core/data/designs/flow-chart-snapshots.ts';
import { accessRefusal, useFlowChartSnapshot } from '../../core/data/designs/flow-chart-snapshots.ts';
import { formatMoment } from '../../core/language/format-moment.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { ArchiveFailure } from './archive-failure.tsx';
import { ArchivedDesign } from './archived-design.tsx';
import { ArchivedFlowGraph } from './archived-flow-graph.tsx';
import { ArchivedTestCaseView } from './archived-test-case-view.tsx';
import './milestone-archive-drawer.css';
import { type ArchiveSelection, useArchiveSelection } from './use-archive-selection.ts';

type Props = {
  projectId: string;
  snapshotId: string | null;
  /**
   * Goes to the query as well as to the selection, which starts over when this turns from false to
   * true.
   */
  opened: boolean;
  onClose: () => void;
  /** The design that it opens at; without one, the whole flow. */
  initialDesignId?: string | null;
};

/** Leads from the archived flow to a design, and from there to what was tested. */
export function MilestoneArchiveDrawer(props: Props) {
  const { projectId, snapshotId, opened, onClose, initialDesignId = null } = props;
  const { t } = useTranslation();
  const query = useFlowChartSnapshot(projectId, snapshotId, opened);
  const isRefused = accessRefusal(query.error) !== undefined;
  // Dropping the data on a refusal also empties the design and test case found in it, so neither
  // the title nor the content shows anything of the archive.
  const snapshot = isRefused ? undefined : query.data;
  // The selection keeps ids, not records, so a design chosen before the snapshot has arrived is
  // found as soon as it is there.
  const selection = useArchiveSelection(snapshot, opened, initialDesignId);
  const { design, testCase } = selection;
  const isAwaited = selection.designId !== null && !query.failureReason;
  // The translated text is reached only without a snapshot: "loading" when a design was asked for
  // and nothing has failed, otherwise the name of the archive.
  const title =
    (testCase ?? design ?? snapshot)?.title ?? t(isAwaited ? 'common.loading' : 'milestones.archive.open');

  return (
    <Drawer
      className="vostrel-milestone-archive-drawer"
      opened={opened}
      onClose={onClose}
      position="right"
      size="min(760px, 100vw)"
      title={<span lang={writtenLanguage(title)}>{title}</span>}
      closeButtonProps={{ 'aria-label': t('common.close') }}
    >
      {snapshot && snapshotId && (
        <Archive
          projectId={projectId}
          snapshotId={snapshotId}
          snapshot={snapshot}
          selection={selection}
          opened={opened}
        />
      )}
      {!snapshot && Boolean(query.failureReason) && (
        <ArchiveFailure query={query} wayOut={{ label: t('common.close'), onLeave: onClose }} />
      )}
      {!snapshot && !query.failureReason && (
        <Center mih={200}>
          <Loader size="sm" aria-label={t('common.loading')} />
        </Center>
      )}
    </Drawer>
  );
}

/**
 * snapshotId can't be null here, as the drawer renders Archive only once it has both the id and
 * the snapshot.
 */
type ArchiveProps = {
  projectId: string;
  snapshotId: string;
  snapshot: FlowChartSnapshot;
  selection: ArchiveSelection;
  opened: boolean;
};

function Archive({ projectId, snapshotId, snapshot, selection, opened }: ArchiveProps) {
  const { t, language } = useTranslation();
  const archivedAt = formatMoment(language, snapshot.archivedAt);
  // The deepest id wins: a test case, then a design, then the whole flow. Clearing the test case
  // therefore leads back to its design, and clearing the design to the flow. The choice goes by
  // testCaseId, but the view gets the id of the record found, so an id that the open design does
  // not hold arrives as null and is reported as not found.
  return (
    <div className="vostrel-milestone-archive-drawer__content">
      <Alert color="violet">{t('milestones.archive.readOnly', { archivedAt })}</Alert>
      {selection.testCaseId && (
        <ArchivedTestCaseView
          projectId={projectId}
          snapshotId={snapshotId}
          testCaseId={selection.testCase?.id ?? null}
          enabled={opened}
          onBack={() => selection.setTestCaseId(null)}
        />
      )}
      {!selection.testCaseId && selection.designId && (
        <ArchivedDesign
          design={selection.design}
          onBack={() => selection.setDesignId(null)}
          onSelectTestCase={selection.setTestCaseId}
        />
      )}
      {!selection.testCaseId && !selection.designId && (
        <div className="vostrel-milestone-archive-drawer__graph">
          <ArchivedFlowGraph
            designs={snapshot.designs}
            connections={snapshot.connections}
            selectedDesignId={null}
            onSelectDesign={({ id }) => selection.setDesignId(id)}
            emptyLabel={t('flowChart.emptyGraph')}
          />
        </div>
      )}
    </div>
  );
}
