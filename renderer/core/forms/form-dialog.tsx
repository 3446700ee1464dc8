import type { ModalProps } from '@mantine/core';
import { AppModal } from '../controls/dialogs/app-modal.tsx';
import { UnsavedWorkScope, useLeaveForms } from './unsaved-work.tsx';

type Props = ModalProps & {
  /** What was entered is being saved: the dialog stays until that has ended. */
  isBusy?: boolean;
};

/** A dialog around a form. It asks before typed text is lost; so does a cancel button that uses `useLeaveForms`. */
export function FormDialog(props: Props) {
  return (
    <UnsavedWorkScope>
      <Dialog {...props} />
    </UnsavedWorkScope>
  );
}

function Dialog({ isBusy = false, onClose, closeOnClickOutside = true, ...modal }: Props) {
  const leaveForm = useLeaveForms();
  return (
    <AppModal
      {...modal}
      // Covers Escape as well, which the widget kit passes to every dialog of a stack.
      onClose={() => !isBusy && leaveForm(onClose)}
      withCloseButton={!isBusy}
      closeOnClickOutside={closeOnClickOutside}
    />
  );
}
