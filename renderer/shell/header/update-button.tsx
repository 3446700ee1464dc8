import { useUpdateStatus } from '../../core/data/computer/use-update-status.ts';
import { requireBridge } from '../../core/native-ports/require-bridge.ts';
import { UpdateDialog } from '../../desktop/settings/update-dialog.tsx';

export function UpdateButton() {
  const status = useUpdateStatus();
  if (!status) return null;
  return (
    <UpdateDialog
      info={status}
      onDownload={async () => requireBridge().downloadUpdate()}
      onInstall={async () => requireBridge().installUpdate()}
    />
  );
}
