/*
 * Frames the monitor of one run as a page with a title and a way back to the project's milestones.
 */
import { DetailHeader } from '../../../core/controls/pages/detail-header.tsx';
import { DetailPage } from '../../../core/controls/pages/detail-page.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { WebRunMonitor } from './web-run-monitor.tsx';

type Props = {
  projectId: string;
  runId: string;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
};

/** Shows one web test run, which can be reviewed once it is over. */
export function WebRunPage({ projectId, runId, navigate }: Props) {
  const { t } = useTranslation();
  // The key joins project and run, so another run mounts a new monitor and inherits no state, such
  // as a stop under way. Encoding keeps an id with a slash within one path segment.
  return (
    <DetailPage className="vostrel-web-run-page">
      <DetailHeader
        className="vostrel-web-run-page__header"
        title={t('webExecution.monitor')}
        onBack={() => navigate(`/projects/${encodeURIComponent(projectId)}/milestones`)}
      />
      <WebRunMonitor key={`${projectId}:${runId}`} projectId={projectId} runId={runId} />
    </DetailPage>
  );
}
