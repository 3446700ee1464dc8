/*
 * Chooses the screen of the milestones tab by testing the route from its most specific form to its
 * least, ending at the overview. Each screen is loaded by a dynamic import of its own. One scope
 * around them reports unsaved work to the shell, and the screens get a `navigate` that goes
 * through `leave` first.
 */
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { UnsavedWorkScope } from '../../core/forms/unsaved-work.tsx';
import { useShell } from '../place/use-shell.ts';
import type { PanelProps } from './panel-props.ts';

const MilestoneCreateForm = lazyScreen(
  async () => (await import('../../milestones/milestone-create-form.tsx')).MilestoneCreateForm,
);
const TestPlanScreen = lazyScreen(async () => (await import('./test-plan-screen.tsx')).TestPlanScreen);
const RunnerDetailPage = lazyScreen(
  async () => (await import('../../milestones/runner/runner-detail-page.tsx')).RunnerDetailPage,
);
const RunnerTestCasePage = lazyScreen(
  async () => (await import('../../milestones/records/runner-test-case-page.tsx')).RunnerTestCasePage,
);
const WebRunPage = lazyScreen(
  async () => (await import('../../automation/web-runs/monitor/web-run-page.tsx')).WebRunPage,
);
const MilestonesOverview = lazyScreen(
  async () => (await import('./milestones-overview.tsx')).MilestonesOverview,
);
const MilestoneDetailPage = lazyScreen(
  async () => (await import('../../milestones/detail/milestone-detail-page.tsx')).MilestoneDetailPage,
);

export function MilestonesPanel(props: PanelProps) {
  const { moves } = useShell();
  return (
    <UnsavedWorkScope onChange={(isFormDirty) => moves.report({ isFormDirty })}>
      <MilestonesScreen {...props} />
    </UnsavedWorkScope>
  );
}

function MilestonesScreen({ project, route }: PanelProps) {
  const { moves, access, leave, navigateInWorkspace } = useShell();
  const milestones = `/projects/${project.id}/milestones`;
  /**
   * Asks before half-written text is lost. After a form was stored, `navigateInWorkspace` goes on without a question.
   */
  const navigate = (path: string) => leave('form', () => navigateInWorkspace(path));
  // What the screens below share; the create form takes props of its own instead.
  const screen = { projectId: project.id, navigate };

  // The create route carries no field that marks it, only tab and target, so the whole path is
  // compared: for project `p1` it is `/projects/p1/milestones/create`.
  if (route?.target === `${milestones}/create`)
    return (
      <MilestoneCreateForm
        projectId={project.id}
        disabled={!access.canManage}
        onBack={() => navigate(milestones)}
        onCreated={() => {
          // Sets the stored page to 1 and the group to `open` before the overview, which takes its
          // group from the view, is shown again.
          moves.select({ milestonePage: 1, milestoneGroup: 'open' });
          navigateInWorkspace(milestones);
        }}
      />
    );
  // The order of the checks matters, because specific routes also carry the ids of the general
  // ones. A route with `m1`, `r1` and `t1` would fit the check for a runner and the one for a
  // milestone too, so it has to be caught here first.
  if (route?.milestoneId && route.runnerId && route.runnerTestCaseId)
    return (
      <RunnerTestCasePage
        {...screen}
        readOnly={!access.canWrite}
        milestoneId={route.milestoneId}
        runnerId={route.runnerId}
        testCaseId={route.runnerTestCaseId}
      />
    );
  // The key is the runner alone: going from `r1` to `r2` starts the page afresh, while another
  // `selectedTestCaseFromQuery` for the same runner only changes a prop.
  if (route?.milestoneId && route.runnerId)
    return (
      <RunnerDetailPage
        key={route.runnerId}
        {...screen}
        readOnly={!access.canWrite}
        milestoneId={route.milestoneId}
        runnerId={route.runnerId}
        selectedTestCaseFromQuery={route.selectedTestCaseFromQuery}
      />
    );
  if (route?.testPlanId && route.milestoneId)
    return (
      <TestPlanScreen
        key={route.testPlanId}
        {...screen}
        readOnly={!access.canWrite}
        milestoneId={route.milestoneId}
        testPlanId={route.testPlanId}
      />
    );
  // A web run belongs to this tab but has no milestone in its route: `automation-runs/w1` gives
  // just `webRunId`.
  if (route?.webRunId) return <WebRunPage key={route.webRunId} {...screen} runId={route.webRunId} />;
  if (route?.milestoneId)
    return <MilestoneDetailPage key={route.milestoneId} {...screen} milestoneId={route.milestoneId} />;
  return <MilestonesOverview {...screen} />;
}
