import { useMutation, useQueryClient } from '@tanstack/react-query';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { UpdateStatus } from '../../../../shared/contracts/channels/update-status.ts';
import { useTranslation } from '../../language/use-translation.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { computerKeys } from './computer-reads.ts';
import { useUpdateStatus } from './use-update-status.ts';

/** Looks for a newer version when the user asks for it, and tells how the last look ended. */
export function useUpdateCheck() {
  const { t } = useTranslation();
  const client = useQueryClient();
  const status = useUpdateStatus();
  const { mutate, isPending, isError } = useMutation({
    mutationFn: () => getDesktopBridge().checkUpdates(),
    onSuccess: (found) => client.setQueryData(computerKeys.update, found),
  });
  return {
    updateStatus: isError
      ? t('desktopRelease.updateFailed')
      : t(status?.messageKey ?? statusTexts[status?.status ?? 'IDLE']),
    isChecking: isPending,
    check: () => mutate(),
  };
}

const statusTexts = {
  IDLE: 'desktopRelease.updateIdle',
  CHECKING: 'desktopRelease.state.CHECKING',
  AVAILABLE: 'desktopRelease.state.AVAILABLE',
  UP_TO_DATE: 'desktopRelease.state.UP_TO_DATE',
  DOWNLOADING: 'desktopRelease.state.DOWNLOADING',
  DOWNLOADED: 'desktopRelease.state.DOWNLOADED',
  INSTALLING: 'desktopUpdate.installing',
  ERROR: 'desktopRelease.updateFailed',
} as const satisfies Record<UpdateStatus['status'], MessageKey>;
