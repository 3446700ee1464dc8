/*
 * Puts together the workspace of a project: header, tag filter, notices, canvas, context menu and
 * dialogs. Designs and selection come in as props, while the connections and the visible ids come
 * from the graph query, which is read under the tag filter. Until that query has data or has
 * failed a skeleton stands in, and a failure without data leaves just the alert. Changes made on
 * the canvas go to the commands, and the snapshot dialog gets the ids and the revision from one
 * and the same graph read, so they belong together.
 */
import { Box, Skeleton, Stack } from '@mantine/core';
import { useIsFetching, useIsMutating } from '@tanstack/react-query';
import { useCallback, useRef } from 'react';
import { lazyDialog } from '../../core/controls/lazy-screen.tsx';
import { useSearchNews } from '../../core/controls/news/use-search-news.ts';
import { FailureAlert } from '../../core/controls/states/failure-alert.tsx';
import { QueryRetryStatus } from '../../core/controls/states/query-retry-status.tsx';
import { useRightRefusal } from '../../core/controls/use-right-refusal.ts';
import { useSettled } from '../../core/controls/use-settled.ts';
import { useDesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import { designChangesKey, mappingSnapshotKeys } from '../../core/data/designs/design-keys.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import {
  DEFAULT_DESIGN_TAG_FILTER,
  type DesignTagFilter,
} from '../../core/data/designs/design-tag-filter.ts';
import { isWorkspaceCapacityError } from '../../core/data/designs/mapping.ts';
import { useProjectTags } from '../../core/data/designs/tags.ts';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignCanvasHost } from '../canvas/design-canvas-host.tsx';
import { AiConnectionWizard } from '../connections/ai-connection-wizard.tsx';
import { WorkspaceTagFilter } from '../tags/workspace-tag-filter.tsx';
import { DesignAddMenu } from './design-add-menu.tsx';
import './design-panel.css';
import { DesignPanelHeader } from './design-panel-header.tsx';
import { EmptyDesigns } from './empty-designs.tsx';
import { FirstSnapshotHelp } from './first-snapshot-help.tsx';
import { HiddenSelection } from './hidden-selection.tsx';
import { snapshotCreateDisabledReason } from './snapshot-create-disabled-reason.ts';
import { useCanvasContent } from './use-canvas-content.ts';
import { useDesignCommands } from './use-design-commands.ts';
import { focusTagFilter, useDesignMenu } from './use-design-menu.tsx';
import { useNextDesign } from './use-next-design.ts';
import { usePanelDialogs } from './use-panel-dialogs.ts';

/**
 * The import runs inside the function, so the dialog's module isn't loaded along with the panel.
 */
const SnapshotCreateModal = lazyDialog(
  async () => (await import('./snapshot-create-modal.tsx')).SnapshotCreateModal,
);
const FigmaPluginExportModal = lazyDialog(
  async () => (await import('../plugin/figma-plugin-export-modal.tsx')).FigmaPluginExportModal,
);

type Props = {
  projectId: string;
  readOnly?: boolean;
  navigate?: (path: string) => void;
  /**
   * The filter that the graph is read with; `selectedTagNames` holds the names that the filter
   * control shows and that decide whether an empty panel counts as filtered.
   */
  workspaceFilter?: DesignTagFilter;
  selectedTagNames?: readonly string[];
  /** Names what the user has chosen to see, once `designs` are those. */
  designChoice?: string;
  /** Without it there is no tag filter. */
  onTagFilterChange?: (names: string[]) => void;
  designs?: readonly Design[];
  /** Also those that the tag filter hides, which keep their places. */
  allDesigns?: readonly Design[];
  selectedIds?: readonly string[];
  onSelect?: (design: Design) => void;
  /** Without ids it deletes the selected ones. */
  onDeleteSelected?: (designIds?: readonly string[]) => void;
  onAdd?: () => void;
  onCaptureFromApp?: () => void;
  /**
   * Refers to `designs`; the graph has a loading state of its own, and the skeleton shows for
   * either.
   */
  isLoading?: boolean;
  isDeletingSelected?: boolean;
  /** Selected designs that the tag filter hides. */
  hiddenSelectedCount?: number;
  onClearHiddenSelection?: () => void;
};

/**
 * One shared array, as a literal in the defaults would be a new one on each render and would look
 * like a change to hooks that compare their inputs. `never[]` fits lists of any element type.
 */
const none: never[] = [];
/**
 * Loads the whole page anew, for callers that pass no `navigate`. It stands outside the component
 * so that `viewDetails` keeps its identity.
 */
const openAddress = (path: string) => window.location.assign(path);

export function DesignPanelView(props: Props) {
  const { projectId, readOnly = false, navigate = openAddress, designs = none, selectedIds = none } = props;
  const { workspaceFilter: filter = DEFAULT_DESIGN_TAG_FILTER, selectedTagNames = none } = props;
  const { onTagFilterChange, onDeleteSelected, hiddenSelectedCount = 0, onClearHiddenSelection } = props;
  const { t } = useTranslation();
  // The message to show when the right to write is missing, unknown or couldn't be read;
  // `canWrite` below decides what can be done.
  const writeRefusal = useRightRefusal(projectId, 'canWrite', {
    failed: 'snapshots.create.disabled.permissionError',
    checking: 'snapshots.create.disabled.permissionChecking',
    missing: 'snapshots.create.disabled.permission',
  });
  // `readOnly` takes the right away even from those whom the project lets write.
  const canWrite = useProjectPermission(projectId).canWrite && !readOnly;
  const tags = useProjectTags(projectId);
  // With tag names chosen, the graph isn't read before the project's tags have loaded. Without
  // names there is nothing to wait for, so the read starts at once.
  const isTagsResolving = selectedTagNames.length > 0 && tags.isLoading;
  const graph = useDesignGraphSnapshot(projectId, filter, { enabled: !isTagsResolving });
  // Counts the pending design changes of this project across the query client, so also those that
  // were started outside this component.
  const isSaving = useIsMutating({ mutationKey: designChangesKey(projectId) }) > 0;
  // Covers each query under the project's snapshot keys, not just the graph that is shown here.
  const isReading =
    useIsFetching({ queryKey: mappingSnapshotKeys.project(projectId) }) > 0 || graph.isFetching;
  // Null while the skeleton, the connection wizard or the empty state takes the place of the
  // canvas.
  const canvas = useRef<HTMLDivElement>(null);
  const commands = useDesignCommands({ projectId, filter, canWrite, graph, canvas });

  const dialogs = usePanelDialogs();
  // Design `d1` of project `p` opens `/projects/p/workspace/d1`, and with `uploadImage` the
  // address ends in `?uploadImage=true`. The options may be left out.
  const viewDetails = useCallback(
    ({ id }: Design, { uploadImage = false } = {}) =>
      navigate(`/projects/${projectId}/workspace/${id}${uploadImage ? '?uploadImage=true' : ''}`),
    [navigate, projectId],
  );
  const tagFilter = useRef<HTMLDivElement>(null);
  // The button that calls this sits in the empty state, which goes away once designs show again.
  // Focus would be lost with it, so it moves to the tag filter.
  const clearFilter = () => {
    onTagFilterChange?.([]);
    focusTagFilter(tagFilter.current);
  };
  // The hook returns the menu as an element, which is rendered below the canvas, along with the
  // handlers and the id that the canvas needs. Its edit action is the same `viewDetails` that the
  // canvas uses.
  const menu = useDesignMenu({
    projectId,
    designs,
    selectedIds,
    tags,
    canWrite,
    isGraphFetching: graph.isFetching,
    tagFilter,
    onEdit: viewDetails,
    onDelete: onDeleteSelected,
  });

  // The canvas box reports each focus inside it through `noteFocus`, as React's focus events
  // bubble. The callback hands the focus to the add button in the header, and does nothing while
  // that button isn't mounted.
  const noteFocus = useNextDesign(canvas, designs, () => dialogs.addButton.current?.focus());
  // While the designs are loading the graph is withheld, so the content isn't built from a graph
  // whose designs aren't there yet. `allDesigns` falls back to the visible ones for callers that
  // don't filter.
  const content = useCanvasContent(props.isLoading ? undefined : graph.data, props.allDesigns ?? designs);
  const choice = useSettled(props.designChoice ?? '', graph.isPlaceholderData);
  // The count stays undefined while there is no settled choice or the designs are loading, so that
  // no number is given for a list that isn't there yet.
  useSearchNews(
    choice && !props.isLoading ? designs.length : undefined,
    t('designs.aiConnection.designCount', { count: designs.length }),
    t('designs.empty.filtered'),
  );

  // All hooks stand above this line, as React needs the same hooks in the same order on each
  // render. An error ends the skeleton even without data, so that the alert below gets its turn.
  if (props.isLoading || (!graph.data && !graph.isError)) {
    return (
      <Stack>
        <QueryRetryStatus failureCount={graph.failureCount} />
        <Skeleton className="vostrel-design-panel__canvas" />
      </Stack>
    );
  }
  const graphFailure = graph.isError && (
    <FailureAlert
      title={t('designs.graphLoadError')}
      action={t('common.retry')}
      isBusy={graph.isFetching}
      onAction={() => graph.refetch()}
    >
      {isWorkspaceCapacityError(graph.error) && t('api.error.workspace.capacity')}
    </FailureAlert>
  );
  // Designs that were read before a failure stay on screen, with the changes that are still to be saved.
  if (!graph.data) return graphFailure;
  const { connections, visibleDesignIds, snapshotVersion, workspaceRevision, complete } = graph.data;
  // A set, as the snapshot dialog's list of images looks up each design in it.
  const visible = new Set(visibleDesignIds);

  // The wizard replaces the whole panel, canvas included, instead of lying over it as the other
  // dialogs do. Going back therefore mounts the canvas again.
  if (dialogs.opened === 'ai') {
    return (
      <AiConnectionWizard
        projectId={projectId}
        designs={designs}
        existingConnections={connections}
        expectedVersion={snapshotVersion}
        onBack={dialogs.returnToAddMenu}
      />
    );
  }

  // Shared by the menu in the header and the one in the empty state. The header's alone gets the
  // button ref, so focus has one place to return to.
  const addMenu = {
    readOnly: !canWrite,
    designCount: designs.length,
    isCovered: dialogs.opened !== null,
    onAdd: props.onAdd,
    onCaptureFromApp: props.onCaptureFromApp,
    onOpenAi: () => dialogs.open('ai'),
    onOpenFigma: () => dialogs.open('figma'),
  };
  // A message key, not yet text. Placeholder data counts as incomplete, since it stands in for a
  // graph that is still being read. If a refetch fails while older data is on screen, the load
  // error wins over the other reasons. With a complete graph and no tag ids the result is
  // `snapshots.create.disabled.tagsRequired`, which also brings up the help for a first snapshot
  // below. In the header a missing right to write comes before all of these.
  const snapshotRefusal = snapshotCreateDisabledReason({
    hasGraphFailed: graph.isError,
    isGraphComplete: complete && !graph.isPlaceholderData,
    tagCount: filter.tagIds?.length ?? 0,
    designCount: designs.length,
    isSaving,
  });
  return (
    <Stack gap="sm" className="vostrel-design-panel">
      <DesignPanelHeader
        designCount={designs.length}
        selectedCount={selectedIds.length}
        snapshotRefusal={writeRefusal ?? (snapshotRefusal && t(snapshotRefusal))}
        onCreateSnapshot={() => dialogs.open('snapshot')}
        onDeleteSelected={onDeleteSelected && (() => onDeleteSelected())}
        isDeletingSelected={props.isDeletingSelected ?? false}
        addMenu={<DesignAddMenu {...addMenu} buttonRef={dialogs.addButton} />}
      />
      {onTagFilterChange && canWrite && snapshotRefusal === 'snapshots.create.disabled.tagsRequired' && (
        <FirstSnapshotHelp projectId={projectId} />
      )}
      {onTagFilterChange && (
        <div ref={tagFilter}>
          <WorkspaceTagFilter
            projectId={projectId}
            selectedTagNames={selectedTagNames}
            onTagFilterChange={onTagFilterChange}
          />
        </div>
      )}
      {graphFailure}
      {hiddenSelectedCount > 0 && (
        <HiddenSelection
          count={hiddenSelectedCount}
          onClear={
            onClearHiddenSelection &&
            (() => {
              // Once the count falls to zero the notice disappears together with its button, so
              // the focus moves on to the tag filter.
              onClearHiddenSelection();
              focusTagFilter(tagFilter.current);
            })
          }
        />
      )}
      {designs.length === 0 ? (
        <EmptyDesigns
          isFiltered={selectedTagNames.length > 0}
          onClearFilter={onTagFilterChange && clearFilter}
          addMenu={<DesignAddMenu {...addMenu} expanded />}
        />
      ) : (
        <Box
          ref={canvas}
          className="vostrel-design-panel__canvas"
          data-design-selection-preserve
          onFocus={noteFocus}
        >
          <DesignCanvasHost
            {...content}
            choice={choice}
            isReading={isReading}
            designs={designs}
            readOnly={!canWrite}
            selectedDesignIds={selectedIds}
            contextMenuDesignId={menu.designId}
            onDesignSelect={props.onSelect}
            onConnect={commands.connectDesignsWithUndo}
            onEdgeDelete={commands.deleteConnectionFromCanvas}
            onEdgeStyleChange={commands.changeConnectionStyleWithUndo}
            onNodeSizeChange={commands.changeNodeSizeWithUndo}
            onNodePositionChange={commands.moveDesignWithUndo}
            onDesignTitleChange={commands.renameDesignWithUndo}
            onViewDetails={viewDetails}
            onOpenDesignMenu={canWrite ? menu.open : undefined}
            onCanvasMove={menu.close}
          />
        </Box>
      )}
      {menu.element}
      {dialogs.mounted.snapshot && (
        <SnapshotCreateModal
          projectId={projectId}
          filter={filter}
          visibleDesignIds={visibleDesignIds}
          expectedDesignImages={designs.filter(({ id }) => visible.has(id))}
          workspaceRevision={workspaceRevision}
          isScopeKnown={complete}
          opened={dialogs.opened === 'snapshot'}
          onClose={dialogs.close}
        />
      )}
      {dialogs.mounted.figma && (
        <FigmaPluginExportModal
          projectId={projectId}
          opened={dialogs.opened === 'figma'}
          onClose={dialogs.returnToAddMenu}
        />
      )}
    </Stack>
  );
}
