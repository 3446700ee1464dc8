import { useTranslation } from '../../core/language/use-translation.ts';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';
import { FailureAnalysisPanel } from './failure-analysis-panel.tsx';

type Props = {
  projectId: string;
  runId: string;
  attemptId: string;
  enabled: boolean;
};

/** Has a failed attempt explained by AI, after consent. Another attempt or language starts it afresh. */
export function FailureAnalysisPanelHost({ projectId, runId, attemptId, enabled }: Props) {
  const scope = useDesktopScope();
  const { language: locale } = useTranslation();
  const context = { projectId, runId, attemptId, locale };
  return (
    <FailureAnalysisPanel
      key={JSON.stringify([scope.serverUrl, scope.userId, context])}
      context={context}
      enabled={enabled}
    />
  );
}
