import { useTranslation } from '../../core/language/use-translation.ts';
import type { DesktopScope } from '../../core/transport/desktop-scope.ts';
import { FailureAnalysisPanel } from './failure-analysis-panel.tsx';

type Props = {
  scope: DesktopScope;
  projectId: string;
  runId: string;
  attemptId: string;
  enabled: boolean;
};

/** Has a failed attempt explained by AI, after consent. Another attempt or language starts it afresh. */
export function FailureAnalysisPanelHost({ scope, projectId, runId, attemptId, enabled }: Props) {
  const { language: locale } = useTranslation();
  const context = { projectId, runId, attemptId, locale };
  return (
    <FailureAnalysisPanel
      key={JSON.stringify([scope.serverUrl, scope.userId, context])}
      scope={scope}
      context={context}
      enabled={enabled}
    />
  );
}
