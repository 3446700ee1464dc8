/*
 * Shows the update dialog once a status is known and nothing before that; downloading and
 * installing are requested through the bridge.
 */
import { useUpdateStatus } from '../../core/data/computer/use-update-status.ts';
import { getDesktopBridge } from '../../core/transport/get-desktop-bridge.ts';
import { UpdateDialog } from '../../desktop/settings/update-dialog.tsx';

export function UpdateButton() {
  const status = useUpdateStatus();
  if (!status) return null;
  return (
    <UpdateDialog
      info={status}
      onDownload={() => getDesktopBridge().downloadUpdate()}
      onInstall={() => getDesktopBridge().installUpdate()}
    />
  );
}
