import type { DesignCaptureModal } from '../../automation/design-capture/design-capture-modal.tsx';
import { type LazyPart, useLazyPart } from '../../core/controls/lazy-part.ts';
import { useDevices } from '../computer/use-devices.ts';
import { useShell } from '../place/use-shell.ts';

const dialog: LazyPart<typeof DesignCaptureModal> = {
  load: async () =>
    (await import('../../automation/design-capture/design-capture-modal.tsx')).DesignCaptureModal,
};

/** A phone that is plugged in while the dialog waits for one has to show up there. */
const whileOpen = { refetchInterval: 5000 };

type Props = { projectId: string; opened: boolean; onClose: () => void };

/** Registers screens of the project's app from a device of this computer. */
export function DesignCaptureScreen(props: Props) {
  const { isOnline } = useShell();
  const { devices } = useDevices(props.opened ? whileOpen : { enabled: false });
  const DesignCaptureModal = useLazyPart(dialog);
  return DesignCaptureModal && <DesignCaptureModal {...props} devices={devices} enabled={isOnline} />;
}
