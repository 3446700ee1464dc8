/*
 * Wraps the test case picker in a form dialog and hands it the mutation that stores a change. One
 * pending flag, that of the mutation, marks the dialog as busy and the picker as saving.
 */
import { useExchangeTestCases } from '../../core/data/test-records/exchange-test-cases.ts';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { TestCasePicker } from './test-case-picker.tsx';

type Props = {
  opened: boolean;
  projectId: string;
  runnerId: string;
  /** Nothing can be saved, as when offline; what is chosen stays. */
  readOnly: boolean;
  onClose: () => void;
  onSaved: () => unknown;
};

/** Chooses which of a project's test cases a runner has. */
export function RunnerTestCasePickerModal(props: Props) {
  const { opened, projectId, runnerId, readOnly, onClose, onSaved } = props;
  const { t } = useTranslation();
  const exchange = useExchangeTestCases(projectId, runnerId);
  return (
    <FormDialog
      opened={opened}
      onClose={onClose}
      isBusy={exchange.isPending}
      title={t('testRunners.addTestcases')}
      size="min(1120px, calc(100vw - 32px))"
    >
      <TestCasePicker
        projectId={projectId}
        runnerId={runnerId}
        readOnly={readOnly}
        isSaving={exchange.isPending}
        onCancel={onClose}
        onSave={async (change) => {
          await exchange.mutateAsync(change);
          // The picker waits for this promise, so it hears of success only when the caller has
          // finished its part too. A rejected exchange skips this line and reaches the picker as a
          // rejection.
          await onSaved();
        }}
      />
    </FormDialog>
  );
}
