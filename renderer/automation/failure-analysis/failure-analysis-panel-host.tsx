import type { DesktopScope } from '../../core/data/desktop-scope.ts';

type Props = {
  scope: DesktopScope;
  projectId: string;
  runId: string;
  attemptId: string;
  enabled: boolean;
};

/** Has a failed attempt explained by AI, after consent. */
export function FailureAnalysisPanelHost(_props: Props) {
  return null;
}
