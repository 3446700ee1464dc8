import { useProject } from '../../core/data/projects/projects.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DiscoveryNotice } from './discovery-notice.tsx';

/** Names the project whose app is explored, as this computer explores one at a time. */
export function ExploredElsewhere({ projectId }: { projectId: string }) {
  const { t } = useTranslation();
  const { data: project } = useProject(projectId);
  if (!project) return null;
  return <DiscoveryNotice>{t('appDiscovery.ui.elsewhere', { project: project.title })}</DiscoveryNotice>;
}
