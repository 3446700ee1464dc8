/*
 * Adapts the diagram saved in a snapshot to ArchivedFlowGraph, or warns that it can't be shown.
 * Used both small in a card, with selection, and large on a page, with images.
 */
import { Alert } from '@mantine/core';
import { useMemo } from 'react';
import type { ProjectSnapshotSummary } from '../core/data/snapshots/snapshot-records.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { ArchivedFlowGraph } from '../milestones/archive/archived-flow-graph.tsx';

type Props = {
  snapshot: Pick<ProjectSnapshotSummary, 'diagram' | 'designCount'>;
  showImages?: boolean;
  selectedDesignId?: string | null;
  onSelectDesign?: (designId: string) => void;
};

/** The saved flow, or why there is none. */
export function SnapshotDiagramView({
  snapshot,
  showImages,
  selectedDesignId = null,
  onSelectDesign,
}: Props) {
  const { t } = useTranslation();
  const { diagram, designCount } = snapshot;
  // The graph takes undefined for a missing image where the record has null. Memoized so that the
  // graph gets the same array until the diagram changes.
  const designs = useMemo(
    () => diagram?.designs.map((design) => ({ ...design, imageUrl: design.imageUrl ?? undefined })) ?? [],
    [diagram],
  );
  // Without a diagram, a count of 0 leads to the graph's text for an empty flow. A count of 5, or
  // an unknown one, leads to the warning, since designs may exist that can't be drawn.
  if (!diagram && designCount !== 0)
    return <Alert color="orange">{t('snapshots.diagram.unavailable')}</Alert>;
  return (
    <div className="vostrel-snapshots__diagram" data-large={showImages}>
      <ArchivedFlowGraph
        designs={designs}
        connections={diagram?.connections ?? []}
        selectedDesignId={selectedDesignId}
        onSelectDesign={onSelectDesign && (({ id }) => onSelectDesign(id))}
        emptyLabel={t('snapshots.diagram.empty')}
        showImages={showImages}
        imageUnavailableLabel={t('snapshots.diagram.imageUnavailable')}
      />
    </div>
  );
}
