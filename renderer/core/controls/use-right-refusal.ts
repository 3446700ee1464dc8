import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { ProjectRights } from '../../../shared/contracts/project-rights.ts';
import { useProjectPermission } from '../data/projects/project-permission.ts';
import { useTranslation } from '../language/use-translation.ts';
import { useOnlineStatus } from '../transport/online-status.ts';
import { missingRightText } from './missing-right-text.ts';

type Texts = { failed: MessageKey; checking: MessageKey; missing: MessageKey };

/** Why the user can't use this right in a project; undefined when they can. */
export function useRightRefusal(
  projectId: string,
  right: keyof ProjectRights,
  texts: Texts,
): string | undefined {
  const { t } = useTranslation();
  const isOnline = useOnlineStatus();
  const permission = useProjectPermission(projectId);
  if (!isOnline) return t('desktopWorkspace.offline');
  if (permission[right]) return undefined;
  if (permission.isError) return t(texts.failed);
  if (permission.isLoading) return t(texts.checking);
  return t(missingRightText(permission.project.data, texts.missing));
}
