import type { DesignCaptureModal } from '../../automation/design-capture/design-capture-modal.tsx';
import { type LazyPart, useLazyPart } from '../../core/controls/lazy-part.ts';
import { useShell } from '../place/use-shell.ts';

const dialog: LazyPart<typeof DesignCaptureModal> = {
  load: async () =>
    (await import('../../automation/design-capture/design-capture-modal.tsx')).DesignCaptureModal,
};

type Props = { projectId: string; opened: boolean; onClose: () => void };

/** Registers screens of the project's app from a device of this computer. */
export function DesignCaptureScreen(props: Props) {
  const { isOnline } = useShell();
  const DesignCaptureModal = useLazyPart(dialog);
  return DesignCaptureModal && <DesignCaptureModal {...props} enabled={isOnline} />;
}
