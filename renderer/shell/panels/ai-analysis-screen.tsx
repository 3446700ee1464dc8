/*
 * Shows the AI analysis of test cases, keyed by project so that another project starts it afresh.
 * Leaving goes through `leave`, which gets the move back to the case list as a callback.
 */
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { useShell } from '../place/use-shell.ts';

const AiTestCaseAnalysisPage = lazyScreen(
  async () =>
    (await import('../../testcases/ai-analysis/ai-test-case-analysis-page.tsx')).AiTestCaseAnalysisPage,
);

export function AiAnalysisScreen({ projectId }: { projectId: string }) {
  const { moves, leave } = useShell();
  return (
    <AiTestCaseAnalysisPage
      key={projectId}
      projectId={projectId}
      onLeave={() => leave('form', () => moves.move({ view: { target: '', caseId: '' } }))}
      onSavingChange={(isSaving) => moves.report({ isSaving })}
    />
  );
}
