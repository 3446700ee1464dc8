/*
 * Chooses what the cases tab shows: an open case form comes first, then an AI page, then the
 * detail of one test case, and otherwise the list. One scope around all of them reports unsaved
 * work to the shell, and an error from loading a case is shown below the screen. The list keeps no
 * selection here: it reads section and case from the shell's `view` and changes them through
 * `moves.select`.
 */
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { HiddenHeading } from '../../core/controls/pages/hidden-heading.tsx';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { UnsavedWorkScope } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useShell } from '../place/use-shell.ts';
import { AiAnalysisScreen } from './ai-analysis-screen.tsx';
import { CaseEditorPage } from './case-editor-page.tsx';
import type { PanelProps } from './panel-props.ts';
import { useTestCaseRun } from './use-test-case-run.ts';

const TestCasesPage = lazyScreen(
  async () => (await import('../../testcases/pages/test-cases-page.tsx')).TestCasesPage,
);
const TestCaseDetailPage = lazyScreen(
  async () => (await import('../../testcases/pages/test-case-detail-page.tsx')).TestCaseDetailPage,
);

const AiTestCaseGenerationPage = lazyScreen(
  async () =>
    (await import('../../testcases/ai-drafts/ai-test-case-generation-page.tsx')).AiTestCaseGenerationPage,
);

export function CasesPanel(props: PanelProps) {
  const { state, moves } = useShell();
  return (
    <UnsavedWorkScope onChange={(isFormDirty) => moves.report({ isFormDirty })}>
      <div className="vostrel-desktop-workspace__cases">
        <CasesScreen {...props} />
        <WorkspaceStateView error={state.caseLoadError} />
      </div>
    </UnsavedWorkScope>
  );
}

function CasesScreen({ project, route }: PanelProps) {
  const { state, moves, access, navigateInWorkspace, openCaseEditor } = useShell();
  const { t } = useTranslation();
  const { form, view } = state;
  // Props that the list and the detail page have in common. `useTestCaseRun` is a hook, so it has
  // to be called up here, before the early returns: React needs the same hooks in the same order
  // on every render.
  const screen = {
    projectId: project.id,
    navigate: navigateInWorkspace,
    readOnly: !access.canWrite,
    onEditTestCase: ({ id }: { id: string }) => openCaseEditor(id),
    ...useTestCaseRun(project.id),
  };

  // The form wins over whatever the route asks for. Its key is the case's id or `new`, so a change
  // from case `t1` to a new case mounts a fresh editor and no typed text carries over.
  if (form?.kind === 'case')
    return <CaseEditorPage key={form.testCase?.id ?? 'new'} project={project} testCase={form.testCase} />;
  // A user who has lost the right to write still sees what isn't stored yet.
  if (route?.aiView && (access.canWrite || state.isFormDirty)) {
    return route.aiView === 'analyze' ? (
      <AiAnalysisScreen projectId={project.id} />
    ) : (
      <AiGenerationScreen projectId={project.id} sectionId={route.sectionId ?? null} />
    );
  }
  // An AI route also gets past the check above when the user may not write and has typed nothing.
  // It has no `testCaseId`, so it ends at the list.
  if (route?.testCaseId) return <TestCaseDetailPage {...screen} testCaseId={route.testCaseId} />;
  return (
    <>
      <HiddenHeading title={t('desktopWorkspace.cases')} />
      <TestCasesPage
        {...screen}
        fillHeight
        enableAiActions
        sectionId={view.sectionId ?? 'all'}
        setSectionId={(sectionId) => moves.select({ sectionId })}
        testCaseId={view.caseId || null}
        setTestCaseId={(caseId) => moves.select({ caseId: caseId ?? '' })}
      />
    </>
  );
}

/**
 * The key joins project and section, so asking for another section of the same project starts the
 * page anew.
 */
function AiGenerationScreen({ projectId, sectionId }: { projectId: string; sectionId: string | null }) {
  const { moves, leave } = useShell();
  // Clears both the target and the selected case, which leads back to the list. `onDone` calls it
  // directly, since the work is finished then; `onLeave` and the way to billing pass through
  // `leave`, as there may still be unsaved input.
  const goToCases = () => moves.move({ view: { target: '', caseId: '' } });
  const goToBilling = () => moves.move({ view: { tab: 'settings', target: '', settingsMenu: 'billing' } });
  return (
    <AiTestCaseGenerationPage
      key={`${projectId} ${sectionId}`}
      projectId={projectId}
      requestedSectionId={sectionId}
      onLeave={() => leave('form', goToCases)}
      onDone={goToCases}
      onOpenBilling={() => leave('form', goToBilling)}
      onSavingChange={(isSaving) => moves.report({ isSaving })}
    />
  );
}
