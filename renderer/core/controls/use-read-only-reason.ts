import { useTranslation } from '../language/use-translation.ts';
import { useOnlineStatus } from '../transport/online-status.ts';

/** Why nothing can be changed on a read-only screen; undefined on any other. */
export function useReadOnlyReason(readOnly: boolean): string | undefined {
  const { t } = useTranslation();
  const isOnline = useOnlineStatus();
  return readOnly ? t(isOnline ? 'desktopWorkspace.readOnly' : 'desktopWorkspace.offline') : undefined;
}
