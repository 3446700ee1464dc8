import { WORKSPACE_MODAL_CLASSES } from '../../core/controls/dialogs/confirm.tsx';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RuleEditorForm } from './rule-editor-form.tsx';
import type { GroupName, RuleList } from './rule-list.ts';

type Props = {
  opened: boolean;
  onClose: () => void;
  projectId: string;
  ruleGroups?: readonly GroupName[];
  /** Closes the dialog once the list is stored; after a failure it stays as it is. */
  onSave: (content: RuleList) => unknown;
  isLoading?: boolean;
};

const noGroups: readonly GroupName[] = [];

/** Composes several rules, from pasted text or one by one, and saves them together. */
export function RuleEditorModal({
  opened,
  onClose,
  projectId,
  ruleGroups = noGroups,
  onSave,
  isLoading = false,
}: Props) {
  const { t } = useTranslation();
  return (
    <FormDialog
      opened={opened}
      onClose={onClose}
      isBusy={isLoading}
      title={t('rules.editor.new')}
      size="lg"
      yOffset={16}
      classNames={{
        ...WORKSPACE_MODAL_CLASSES,
        content: `${WORKSPACE_MODAL_CLASSES.content} vostrel-rule-editor__content`,
        body: `${WORKSPACE_MODAL_CLASSES.body} vostrel-rule-editor__body`,
      }}
    >
      {/* While the dialog fades nothing can be saved a second time. */}
      <RuleEditorForm
        projectId={projectId}
        ruleGroups={ruleGroups}
        onSave={onSave}
        isLoading={isLoading || !opened}
      />
    </FormDialog>
  );
}
