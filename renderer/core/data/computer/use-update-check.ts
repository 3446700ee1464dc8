import { useMutation, useQueryClient } from '@tanstack/react-query';
import type { UpdateStatus } from '../../../../shared/contracts/channels/update-status.ts';
import { type Translate, useTranslation } from '../../language/use-translation.ts';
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
    updateStatus: isError ? t('desktopRelease.updateFailed') : describeStatus(status, t),
    isChecking: isPending,
    check: () => mutate(),
  };
}

function describeStatus(status: UpdateStatus | undefined, t: Translate): string {
  if (!status) return t('desktopRelease.updateIdle');
  return status.messageKey ? t(status.messageKey) : `${status.status} (v${status.currentVersion})`;
}
