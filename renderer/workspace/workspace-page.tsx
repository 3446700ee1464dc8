/*
 * Shows one project's workspace: it reads the project under the chosen tags and as a whole, leaves
 * selection, deletion and tree actions to hooks, and hands the results to the panels through a
 * single context. The outer component only keys the inner one by project id, so another project
 * remounts it with fresh state. Tags are resolved first, because both readings wait for them. The
 * filtered reading supplies the designs on show, while versions, test cases and deletion rely on
 * the full one. The tag choice and the open test case belong to the caller.
 */
import { modals } from '@mantine/modals';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useIsNarrow } from '../core/controls/pages/use-is-narrow.ts';
import { QueryRetryStatus } from '../core/controls/states/query-retry-status.tsx';
import { useSettled } from '../core/controls/use-settled.ts';
import { useStableActions } from '../core/controls/use-stable-actions.ts';
import { useCurrentUser } from '../core/data/current-user.ts';
import type { Design } from '../core/data/designs/design-records.ts';
import { useLostDesignTitles } from '../designs/canvas/half-typed-titles.ts';
import { CapacityDesignView } from '../designs/panel/capacity-design-view.tsx';
import { TestCaseDetailDrawer } from '../testcases/pages/test-case-detail-drawer.tsx';
import type { TestCaseRun } from '../testcases/pages/test-case-run.ts';
import { testCasePath } from '../testcases/test-case-paths.ts';
import { type MappingPageContext, MappingPageProvider } from './mapping-page-context.tsx';
import { type TagChoice, useChosenTags } from './use-chosen-tags.ts';
import { useDesignDeletion } from './use-design-deletion.tsx';
import { useDesignSelection } from './use-design-selection.ts';
import { useLinkedTreeActions } from './use-linked-tree-actions.tsx';
import { useStoredPreference } from './use-stored-preference.ts';
import { useWorkspaceSnapshots } from './use-workspace-snapshots.ts';
import './workspace.css';
import { WorkspaceBar } from './workspace-bar.tsx';
import { WorkspaceFailure } from './workspace-failure.tsx';
import { WorkspaceSplitPane } from './workspace-split-pane.tsx';

type Props = TestCaseRun & {
  projectId: string;
  readOnly: boolean;
  onCreateDesign: () => void;
  /** Given where designs can be taken from an app on a device. */
  onCaptureDesignsFromApp?: () => void;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
  tagChoice: TagChoice;
  setTagChoice: (choice: TagChoice) => void;
  /** The test case whose details are open beside the panels. */
  testCaseId: string | null;
  setTestCaseId: (testCaseId: string | null) => void;
};

/**
 * One shared array keeps the identity of an empty list stable between renders. A fresh [] in each
 * render would count as a changed dependency and recompute the memos below for as long as the data
 * is absent.
 */
const none: never[] = [];
/** In a narrower page the details would leave no room for the panels, so they lie over them. */
const widthForDetails = 900;

/** All designs of a project on one canvas, and beside them the test cases of whatever is selected. */
export function WorkspacePage(props: Props) {
  // Nothing that was chosen or typed in one project is carried into another.
  return <ProjectWorkspace key={props.projectId} {...props} />;
}

function ProjectWorkspace(props: Props) {
  const { projectId, readOnly, tagChoice, setTagChoice, testCaseId, setTestCaseId } = props;
  const page = useRef<HTMLDivElement>(null);
  const isNarrow = useIsNarrow(page, widthForDetails);
  const user = useCurrentUser();
  const isScopeReady = user.data !== undefined;
  // Preferences are kept per user and project. Encoding the pair as JSON keeps the two ids apart:
  // user u1 in project p1 gives ["u1","p1"]. Until the user is loaded the first entry is null, and
  // once the id arrives the key changes, so useStoredPreference reads again under the new one.
  const preferenceScope = JSON.stringify([user.data?.id ?? null, projectId]);
  const [storedVisible, setVisible] = useStoredPreference(`workspace:testcase-visible:v1:${preferenceScope}`);
  // Only a stored false hides the test cases. Nothing stored, an unreadable value or a user who is
  // not loaded yet all leave them shown.
  const isVisible = !isScopeReady || storedVisible !== false;
  const [search, setSearch] = useState('');

  const tags = useChosenTags(projectId, tagChoice, setTagChoice);
  const snapshots = useWorkspaceSnapshots(projectId, tags.ids, tags.isResolving);
  const { filter, filtered, full, isLoading } = snapshots;
  const designChoice = useSettled(tagChoice.names.join(' '), filtered.isPlaceholderData);
  const designs = filtered.data?.designs ?? none;
  const allDesigns = full.data?.designs ?? none;
  useLostDesignTitles(projectId, full.data?.designs, !readOnly);
  // The selection works on the whole project, not on the filtered designs, which is why a selected
  // design can lie outside the current filter. It gets undefined rather than an empty list while
  // nothing is loaded, so that state stays distinct from a project without designs.
  const selection = useDesignSelection(full.data?.designs);
  const { selectedIds, deselect } = selection;
  // Finds the selected designs that the filter leaves out: with a and b selected and only a shown,
  // the result is [b]. While loading it stays empty, since designs may still be the empty fallback
  // and the whole selection would be counted as hidden.
  const hiddenIds = useMemo(() => {
    const shown = new Set(designs.map(({ id }) => id));
    return isLoading ? none : selectedIds.filter((id) => !shown.has(id));
  }, [designs, isLoading, selectedIds]);

  // Fetches a snapshot again and gives its version, or null when that failed. The error is checked
  // before the data because a failed refresh can still carry the former data, whose version would
  // then pass for a new one.
  const reload = async (query: typeof full) => {
    const { data, isError } = await query.refetch();
    return isError ? null : (data?.snapshotVersion ?? null);
  };
  // Under a filter the designs may be newer than what else is shown.
  const version = full.data?.snapshotVersion;
  // Deletion is given all designs, so it can also deal with selected ones that the filter hides.
  // Deleted designs are handed to deselect, which keeps them from lingering in the selection.
  const deletion = useDesignDeletion({
    projectId,
    designs: allDesigns,
    version,
    reloadVersion: () => reload(full),
    onDeleted: deselect,
  });
  const { closeDetails } = useStableActions({
    // Details are closed only when the deleted test case is the one on show; deleting another
    // leaves them open.
    closeDetails: (deletedId: string) => deletedId === testCaseId && setTestCaseId(null),
  });
  const tree = useLinkedTreeActions({
    projectId,
    readOnly,
    snapshot: full.data,
    version,
    onDeleted: closeDetails,
    // Moves the focus to the tree item that is currently in the tab order, without scrolling to
    // it. When the test case panel is hidden or its tree has no such item, the query finds nothing
    // and the focus stays where it is.
    onSectionAdded: () =>
      page.current
        ?.querySelector<HTMLElement>('[data-panel-type="testcase"] [role="treeitem"][tabindex="0"]')
        ?.focus({ preventScroll: true }),
  });

  // The tree handlers are spread first, so a handler named below would win over one of the same
  // name from the tree.
  const handlers = useStableActions({
    ...tree.handlers,
    navigate: props.navigate,
    handleWorkspaceTagFilterChange: tags.chooseNames,
    reloadMappingVersion: () => reload(full),
    handleSelectDesign: (design: Design) => selection.toggle(design),
    handleClearHiddenDesignSelection: () => deselect(hiddenIds),
    handleAddDesign: props.onCreateDesign,
    handleCaptureDesignsFromApp: readOnly ? undefined : props.onCaptureDesignsFromApp,
    // Without ids the whole selection is asked about, hidden designs included. An empty list is
    // not replaced by the selection, as ?? falls back only on null and undefined.
    handleDeleteSelectedDesigns: (ids?: readonly string[]) => void deletion.ask(ids ?? selectedIds),
    handleOpenTestCaseDetailPanel: (id: string) => setTestCaseId(id),
    handleTestCaseSearchQueryChange: setSearch,
  });
  // The version and the test cases come from the full snapshot, so choosing a tag narrows the
  // designs but never these.
  const mappingVersion = full.data?.snapshotVersion ?? null;
  const testCases = full.data?.testCases ?? none;
  const testCaseSections = full.data?.testCaseSections ?? none;
  // The filtered reading is left out on purpose of this flag: while only that one loads, the test
  // cases are already known and need no loading state.
  const isTestCaseLoading = tags.isResolving || full.isLoading;
  // The object is memoized so that consumers of the context are not drawn again by renders that
  // change none of its values. A value used in it must also stand in the dependency list, or the
  // panels would keep seeing an old one.
  const context: MappingPageContext = useMemo(
    () => ({
      ...handlers,
      readOnly,
      projectId,
      workspaceFilter: filter,
      selectedTagNames: tags.names,
      designChoice,
      designs,
      allDesigns,
      isLoading,
      mappingVersion,
      selectedDesignIds: selectedIds,
      hiddenSelectedDesignCount: hiddenIds.length,
      isDeletingSelectedDesigns: deletion.isBusy,
      testCases,
      testCaseSections,
      isTestCaseLoading,
      testCaseSearchQuery: search,
    }),
    [
      handlers,
      readOnly,
      projectId,
      filter,
      tags.names,
      designChoice,
      designs,
      allDesigns,
      isLoading,
      mappingVersion,
      selectedIds,
      hiddenIds.length,
      deletion.isBusy,
      testCases,
      testCaseSections,
      isTestCaseLoading,
      search,
    ],
  );

  // A question about this project must not be answered in the next.
  useEffect(() => () => modals.closeAll(), []);

  // The capacity view and the panels exclude each other, because isShown requires that isTooLarge
  // is false. If a reading failed for another reason and has no earlier data, only the failure
  // notice is drawn. After a failed refresh with data, notice and panels appear together. Both
  // dialogs stand outside these conditions, so a question stays open when the panels give way.
  return (
    <div ref={page} className="vostrel-workspace">
      {snapshots.hasFailed && <WorkspaceFailure {...snapshots} />}
      {snapshots.isTooLarge && (
        <CapacityDesignView
          projectId={projectId}
          readOnly={readOnly}
          navigate={props.navigate}
          filter={filter}
          selectedTagNames={tags.names}
          designChoice={designChoice}
          onTagFilterChange={tags.chooseNames}
          isTagsResolving={tags.isResolving}
        />
      )}
      {snapshots.isShown && (
        <MappingPageProvider value={context}>
          <WorkspaceBar
            readOnly={readOnly}
            isReady={isScopeReady}
            areTestCasesShown={isVisible}
            onToggleTestCases={() => setVisible(!isVisible)}
          />
          {!snapshots.hasFailed && <QueryRetryStatus failureCount={snapshots.failureCount} />}
          <div className="vostrel-workspace__panels">
            <WorkspaceSplitPane
              testcaseVisible={isVisible}
              preferenceScope={preferenceScope}
              isPreferenceScopeReady={isScopeReady}
            />
            <TestCaseDetailDrawer
              variant={isNarrow ? 'drawer' : 'panel'}
              className="vostrel-workspace__details"
              projectId={projectId}
              testCaseId={testCaseId}
              onRun={props.onRunTestCase}
              runDisabled={props.runDisabled}
              runDeviceLabel={props.runDeviceLabel}
              onNavigate={props.navigate}
              onClose={() => setTestCaseId(null)}
              isDeleting={testCaseId !== null && testCaseId === tree.deletingId}
              {...(!readOnly && {
                // In a read-only workspace the spread of false adds nothing, so the drawer
                // receives neither an edit nor a delete handler.
                onEdit: ({ id }: { id: string }) => props.navigate(`${testCasePath(projectId, id)}/edit`),
                onDelete: tree.handlers.handleDeleteTestcase,
              })}
            />
          </div>
        </MappingPageProvider>
      )}
      {deletion.dialog}
      {tree.dialog}
    </div>
  );
}
