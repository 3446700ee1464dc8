/*
 * Offers one button for each kind of item and a single dialog that both share. A button sets the
 * mode and opens the dialog; title and form follow the mode. The form reports back when it saves,
 * closes or leads to another page.
 */
import { useState } from 'react';
import { WORKSPACE_MODAL_CLASSES } from '../../core/controls/dialogs/confirm.tsx';
import { RefusableButton } from '../../core/controls/refusable-button.tsx';
import { useReadOnlyReason } from '../../core/controls/use-read-only-reason.ts';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useKeptPlace } from '../../core/session/kept-work.ts';
import type { CreationMode } from './item-values.ts';
import { WorkspaceItemCreateForm } from './workspace-item-create-form.tsx';

type Props = {
  projectId: string;
  canWrite: boolean;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
};

const titles = { plan: 'desktopWorkspace.newPlan', runner: 'desktopWorkspace.newRunner' } as const;
/**
 * Also the order of the buttons. The literal types are kept, so each mode is known to have a
 * title.
 */
const modes = ['plan', 'runner'] as const satisfies readonly CreationMode[];

/** The buttons that make a plan or a runner without opening its milestone first. */
export function ItemCreation({ projectId, canWrite, navigate }: Props) {
  const { t } = useTranslation();
  const refusal = useReadOnlyReason(!canWrite);
  // Mode and dialog are kept under names of their own, which must stay distinct; isSaving is plain
  // state and starts as false with each mount.
  const [mode, setMode] = useKeptPlace<CreationMode>('new item', 'plan');
  const [opened, setOpened] = useKeptPlace('new item dialog', false);
  const [isSaving, setIsSaving] = useState(false);
  const close = () => setOpened(false);
  return (
    <>
      {modes.map((next) => (
        <RefusableButton
          key={next}
          variant="default"
          refusal={refusal}
          onClick={() => {
            // Set along with opening, as the dialog would otherwise show the kind chosen last.
            setMode(next);
            setOpened(true);
          }}
        >
          {t(titles[next])}
        </RefusableButton>
      ))}
      <FormDialog
        title={t(titles[mode])}
        size="lg"
        classNames={WORKSPACE_MODAL_CLASSES}
        opened={opened}
        isBusy={isSaving}
        closeOnClickOutside={false}
        onClose={close}
      >
        <WorkspaceItemCreateForm
          mode={mode}
          projectId={projectId}
          disabled={!canWrite}
          close={close}
          onLeave={(path) => {
            // Closed before the page changes, so that the kept state doesn't still say the dialog
            // is open.
            close();
            navigate(path);
          }}
          onSavingChange={setIsSaving}
        />
      </FormDialog>
    </>
  );
}
