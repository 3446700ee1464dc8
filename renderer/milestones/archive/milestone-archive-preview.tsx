/*
 * Shows the archived flow of a milestone in small and opens the drawer on it, either as a whole or
 * at a design. The preview owns whether the drawer is open and where it starts; the drawer goes
 * its own way from there. Flow and the drawer each ask for the snapshot by the same ids.
 */
import { Button, Divider, Loader, Text, Tooltip } from '@mantine/core';
import { IconHistory } from '@tabler/icons-react';
import { type SyntheticEvent, useState } from 'react';
import { FailureAlert } from '../../core/controls/states/failure-alert.tsx';
import { useFlowChartSnapshot } from '../../core/data/designs/flow-chart-snapshots.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ArchivedFlowGraph } from './archived-flow-graph.tsx';
import './milestone-archive-preview.css';
import { MilestoneArchiveDrawer } from './milestone-archive-drawer.tsx';

type Props = {
  projectId: string;
  /** Null when nothing was archived. */
  snapshotId: string | null;
};

const block = 'vostrel-milestone-flow-preview';
/**
 * React events bubble along the component tree, even out of a portal, so this also stops clicks
 * made inside the drawer.
 */
const stop = (event: SyntheticEvent) => event.stopPropagation();

/** The designs of a finished milestone as they were then, with the way to all that was tested. */
export function MilestoneArchivePreview({ projectId, snapshotId }: Props) {
  const { t } = useTranslation();
  const [opened, setOpened] = useState(false);
  const [designId, setDesignId] = useState<string | null>(null);
  // Both updates land in one render. The drawer reads its first design only at the moment it
  // opens, so an id set later would be ignored; null opens the whole flow.
  const open = (id: string | null) => {
    setDesignId(id);
    setOpened(true);
  };
  // The key gives another snapshot a fresh drawer, so no selection is carried over from the one
  // before.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keeps clicks from the card around it.
    // biome-ignore lint/a11y/useKeyWithClickEvents: as above.
    <div className={block} onClick={stop}>
      <Divider />
      <Tooltip label={t('milestones.archive.noSnapshot')} disabled={snapshotId !== null}>
        {/* A disabled button shows no tooltip of its own. */}
        <span className={`${block}__open`}>
          <Button
            variant="subtle"
            size="compact-sm"
            leftSection={<IconHistory size={16} aria-hidden />}
            disabled={snapshotId === null}
            onClick={() => open(null)}
          >
            {t('milestones.archive.open')}
          </Button>
        </span>
      </Tooltip>
      <Flow projectId={projectId} snapshotId={snapshotId} onOpenDesign={open} />
      <MilestoneArchiveDrawer
        key={snapshotId}
        projectId={projectId}
        snapshotId={snapshotId}
        opened={opened}
        onClose={() => setOpened(false)}
        initialDesignId={designId}
      />
    </div>
  );
}

/**
 * Draws the flow, or says why there is none.
 */
function Flow({ projectId, snapshotId, onOpenDesign }: Props & { onOpenDesign: (id: string) => void }) {
  const { t } = useTranslation();
  const snapshot = useFlowChartSnapshot(projectId, snapshotId);
  // Comes ahead of the query's state, so that a milestone without an archive shows this text and
  // not the loader.
  if (snapshotId === null) {
    return (
      <Text size="sm" c="dimmed">
        {t('milestones.history.noFlow')}
      </Text>
    );
  }
  // Data goes before failure: when a later fetch fails, the flow already drawn stays.
  if (snapshot.data) {
    return (
      <ArchivedFlowGraph
        designs={snapshot.data.designs}
        connections={snapshot.data.connections}
        selectedDesignId={null}
        onSelectDesign={({ id }) => onOpenDesign(id)}
        emptyLabel={t('flowChart.emptyGraph')}
      />
    );
  }
  // Reached only while there is no data. The button is busy during any fetch, including the
  // retries that the query makes by itself.
  if (snapshot.failureReason) {
    return (
      <FailureAlert
        action={t('common.retry')}
        onAction={() => void snapshot.refetch()}
        isBusy={snapshot.isFetching}
      >
        {t('flowChart.detailLoadError')}
      </FailureAlert>
    );
  }
  return <Loader size="sm" aria-label={t('common.loading')} />;
}
