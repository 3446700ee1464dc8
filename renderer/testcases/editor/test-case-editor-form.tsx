import { type FormEvent, type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { useForm } from 'react-hook-form';
import { useRepeatableCreate } from '../../core/data/repeatable-create.ts';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import type { TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { BasicInfoFields } from './basic-info-fields.tsx';
import type { TestCaseEditorPayload } from './editor-payload.ts';
import { initialFormValues } from './form-values.ts';
import { submitTestCaseEditor } from './submit-test-case-editor.ts';
import './test-case-editor.css';
import { useSaveKey } from '../../core/forms/use-save-key.ts';
import { TestCaseStepEditor } from './test-case-step-editor.tsx';
import { useFormCheck } from './use-form-check.ts';
import { useKeptFocus } from './use-kept-focus.ts';

type Props = {
  projectId: string;
  /** With its steps; absent for a new one. The form takes it once. */
  testCase?: TestCaseDetail;
  /** Rejects when it could not be saved; whoever gives it shows why. */
  onSave?: (payload: TestCaseEditorPayload) => Promise<unknown>;
  onDirtyChange?: (isDirty: boolean) => void;
  isLoading?: boolean;
  disabled?: boolean;
  initialSectionId?: string | null;
  /** Stands before the submit button. */
  children?: ReactNode;
};

export function TestCaseEditorForm(props: Props) {
  const { projectId, testCase, onSave, isLoading = false, disabled = false, initialSectionId = null } = props;
  const { t } = useTranslation();
  const editor = useForm<TestCaseFormValues>({
    defaultValues: initialFormValues(projectId, testCase, initialSectionId),
    resolver: useFormCheck(),
  });
  const { control, register, handleSubmit, formState, setFocus } = editor;
  useKeptForm(`test-case ${projectId} ${testCase?.id ?? 'new'}`, editor);
  const { errors, isDirty, isSubmitting, submitCount } = formState;
  const creation = useRepeatableCreate();
  const form = useRef<HTMLFormElement>(null);
  useSaveKey(form);
  const isRunning = useRef(false);
  const isBusy = isLoading || isSubmitting;
  const keepFocus = useKeptFocus(isBusy);

  const reportDirty = useEffectEvent((flag: boolean) => props.onDirtyChange?.(flag));
  useEffect(() => reportDirty(isDirty), [isDirty]);
  useEffect(() => setFocus('title'), [setFocus]);

  // Not every field takes the focus when it is faulty, and the fault may lie far from the button.
  useEffect(() => {
    if (submitCount) form.current?.querySelector('[data-error]')?.scrollIntoView({ block: 'center' });
  }, [submitCount]);

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (!onSave || disabled || isLoading || isRunning.current) return;
    isRunning.current = true;
    keepFocus();
    try {
      await handleSubmit((values) => submitTestCaseEditor(values, { testCase, creation, onSave }))();
    } catch {
      // Shown by whoever saves; the input stays for another attempt.
    } finally {
      isRunning.current = false;
    }
  }

  return (
    <form ref={form} className="vostrel-testcase-editor" noValidate onSubmit={submit}>
      <fieldset className="vostrel-testcase-editor__fields" disabled={disabled || isBusy}>
        <BasicInfoFields projectId={projectId} control={control} register={register} errors={errors} />
        <TestCaseStepEditor
          projectId={projectId}
          disabled={disabled || isBusy}
          control={control}
          register={register}
          errors={errors}
        />
      </fieldset>
      <footer className="vostrel-testcase-editor__footer">
        {props.children}
        <SubmitButton loading={isBusy} disabled={disabled} aria-keyshortcuts="Control+S Meta+S">
          {t(testCase ? 'common.edit' : 'common.register')}
        </SubmitButton>
      </footer>
    </form>
  );
}
