import { useQueryClient } from '@tanstack/react-query';
import { desktopApiService } from '../../core/data/api-service.ts';
import type { TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import { whenWritten } from '../../core/data/writes/turns.ts';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';
import { statusOf } from '../../core/transport/request-failure.ts';
import { parseDesktopRoute, type WorkspaceTab } from './desktop-route.ts';
import type { DesktopShellTab } from './shell-tab.ts';
import type { Leave } from './use-leaving.ts';
import type { ProjectList } from './use-project-list.ts';
import { type OpenForm, openingView, type ShellMoves, type ShellState } from './use-shell-state.ts';

type Options = {
  state: ShellState;
  moves: ShellMoves;
  list: ProjectList;
  leave: Leave;
  canWrite: boolean;
  isNavigationBlocked: boolean;
};

/** What the list of test cases shows behind their editor. */
const nothingSelected = { target: '', caseId: '', workspaceCaseId: null };

/** Every way to another place, each with the question to ask before unsaved text is lost. */
export function useShellNavigation(options: Options) {
  const scope = useDesktopScope();
  const { state, moves, list, leave, canWrite, isNavigationBlocked } = options;
  const client = useQueryClient();
  const { projectId, view, form, shellTab } = state;
  const { move, report } = moves;
  const isCreatingDesign = parseDesktopRoute(view.target, projectId)?.createDesign === true;
  const withoutDesignForm = isCreatingDesign ? { target: '' } : {};

  /** Switches without a question. */
  function chooseProject(id: string, nextTab: DesktopShellTab = 'workspace'): void {
    list.preview(id);
    move({ shellTab: nextTab, projectId: id, view: openingView(scope, id) });
  }

  function requestChooseProject(id: string, nextTab?: DesktopShellTab): void {
    if (!isNavigationBlocked) leave('project', () => chooseProject(id, nextTab));
  }

  /** Shows a tool for a project that need not be the current one. */
  function openTool(tab: DesktopShellTab, id: string): void {
    if (id === projectId) showShellTab(tab);
    else requestChooseProject(id, tab);
  }

  /** Only changes what stands in front of the project; its forms stay open behind it. */
  function showShellTab(tab: DesktopShellTab): void {
    leave('settings', () => report({ shellTab: tab }));
  }

  function openTab(tab: WorkspaceTab): void {
    const hasForm = form?.kind === 'case' || (form === null && (isCreatingDesign || state.isFormDirty));
    // A tab's main screen has forms, too, and its tab leads nowhere else.
    const isAtForm = shellTab === 'workspace' && (form !== null || view.target !== '');
    // From a tool or the settings, the tab of an open form leads back to the form instead of ending it.
    if (tab === view.tab && hasForm && !isAtForm) showShellTab('workspace');
    else leave('form', () => move({ shellTab: 'workspace', view: { tab, target: '' } }));
  }

  function openDashboard(): void {
    if (isNavigationBlocked) return;
    leave('form', () => move({ shellTab: 'workspace', view: { tab: 'dashboard', target: '' } }));
  }

  function requestOpenSettings(): void {
    if (shellTab === 'settings') return;
    if (form?.kind === 'case' || isCreatingDesign) {
      leave('form', () => move({ shellTab: 'settings', view: withoutDesignForm }));
    } else showShellTab('settings');
  }

  function selectShellTab(tab: DesktopShellTab): void {
    report({ areToolsOpen: false });
    if (tab === 'settings') requestOpenSettings();
    else showShellTab(tab);
  }

  function openRegistration(): void {
    if (form?.kind === 'registration') showShellTab('workspace');
    else {
      const form: OpenForm = { kind: 'registration' };
      leave('form', () => move({ shellTab: 'workspace', form, view: withoutDesignForm }));
    }
  }

  /** Ends a form that has nothing left to lose. */
  function closeForm(): void {
    move({ view: form?.kind === 'case' ? form.origin : undefined });
  }

  function requestCloseForm(): void {
    leave('form', closeForm);
  }

  /**
   * Null when the user has moved on, or when loading failed, which the test cases' tab then tells. Undefined when it is
   * gone.
   */
  async function loadTestCase(id: string, caseProjectId: string): Promise<TestCaseDetail | null | undefined> {
    const isAwaited = moves.prepare();
    report({ caseLoadError: null });
    try {
      // If the form began with the text from before a rename, saving it would undo the rename.
      await whenWritten(client, { group: caseProjectId, recordId: id });
      const { data } = await desktopApiService.fetchTestCase(id, caseProjectId);
      return isAwaited() ? data : null;
    } catch (caseLoadError) {
      if (!isAwaited()) return null;
      report({ caseLoadError });
      return statusOf(caseLoadError) === 404 ? undefined : null;
    }
  }

  async function openCaseEditor(testCaseId: string): Promise<void> {
    if (!canWrite || state.isSaving) return;
    const { tab, target, caseId, workspaceCaseId } = view;
    const origin = { tab, target, caseId, workspaceCaseId };
    const testCase = await loadTestCase(testCaseId, projectId);
    if (!testCase) return;
    move({ form: { kind: 'case', testCase, origin }, view: { tab: 'cases', ...nothingSelected } });
  }

  /** How screens lead to each other. */
  function navigateInWorkspace(route: string): void {
    const result = parseDesktopRoute(route, projectId);
    if (!result) {
      move({ view: { target: route } });
      return;
    }
    const { tab, target, createTestCase, editTestCaseId, sectionId = null } = result;
    const testCaseId = result.selectedTestCaseFromQuery ?? null;
    const opensNewCase = createTestCase && canWrite;
    move({
      form: opensNewCase ? { kind: 'case' } : null,
      view: {
        tab,
        target,
        ...(tab === 'cases' && { caseId: '' }),
        ...(tab === 'snapshots' && { snapshotSelection: { ...view.snapshotSelection, testCaseId } }),
        ...(opensNewCase && { sectionId }),
        ...(editTestCaseId && nothingSelected),
      },
    });
    if (editTestCaseId) void openCaseEditor(editTestCaseId);
  }

  return {
    chooseProject,
    requestChooseProject,
    openTool,
    openTab,
    openDashboard,
    requestOpenSettings,
    selectShellTab,
    openRegistration,
    closeForm,
    requestCloseForm,
    loadTestCase,
    openCaseEditor,
    navigateInWorkspace,
  };
}

export type ShellNavigation = ReturnType<typeof useShellNavigation>;
