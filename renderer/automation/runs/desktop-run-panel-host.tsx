import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';
import { DesktopRunPanel } from './desktop-run-panel.tsx';
import type { RunPanelProps } from './run-panel-props.ts';

/** Queues scenarios on a device of this computer and follows their runs; another request starts it afresh. */
export function DesktopRunPanelHost(props: RunPanelProps) {
  const scope = useDesktopScope();
  const { initialTarget, selectedRun } = props;
  const request = [scope.serverUrl, scope.userId, initialTarget?.requestId, selectedRun?.requestId];
  return <DesktopRunPanel key={JSON.stringify(request)} {...props} />;
}
