import { useTranslation } from '../language/use-translation.ts';
import { useOnlineStatus } from '../transport/online-status.ts';

/** Why nothing can be changed now; undefined when it can. */
export function useReadOnlyReason(readOnly: boolean): string | undefined {
  const { t } = useTranslation();
  const isOnline = useOnlineStatus();
  if (!isOnline) return t('desktopWorkspace.offline');
  return readOnly ? t('desktopWorkspace.readOnly') : undefined;
}
