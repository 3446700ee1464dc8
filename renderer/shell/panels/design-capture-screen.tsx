import { lazyDialog } from '../../core/controls/lazy-screen.tsx';
import { useShell } from '../place/use-shell.ts';

const DesignCaptureModal = lazyDialog(
  async () => (await import('../../automation/design-capture/design-capture-modal.tsx')).DesignCaptureModal,
);

type Props = { projectId: string; opened: boolean; onClose: () => void };

/** Registers screens of the project's app from a device of this computer. */
export function DesignCaptureScreen(props: Props) {
  const { isOnline } = useShell();
  return <DesignCaptureModal {...props} enabled={isOnline} />;
}
