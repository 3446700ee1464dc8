/*
 * Lays out the test case editor around a form object that its parent owns: basic fields, steps,
 * and a footer with the submit button. A submit first waits for pictures, then has react-hook-form
 * check the values, and only then calls the parent's `onSave` with them. The parent reports a
 * running save through `isSaving` and locks the fields through `disabled`.
 */
import { type FormEvent, type ReactNode, useEffect, useRef } from 'react';
import type { UseFormReturn } from 'react-hook-form';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useSaveKey } from '../../core/forms/use-save-key.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useAwaitedPictures } from '../../core/rich-text/coming-pictures.ts';
import { BasicInfoFields } from './basic-info-fields.tsx';
import './test-case-editor.css';
import { TestCaseStepEditor } from './test-case-step-editor.tsx';

type Props = {
  projectId: string;
  form: UseFormReturn<TestCaseFormValues, unknown, TestCaseFormValues>;
  isNew: boolean;
  isSaving: boolean;
  disabled: boolean;
  onSave: (values: TestCaseFormValues) => Promise<void>;
  /** Stands before the submit button. */
  children?: ReactNode;
};

export function TestCaseEditorForm(props: Props) {
  const { projectId, form, isNew, isSaving, disabled, onSave } = props;
  const { t } = useTranslation();
  const { control, register, handleSubmit, formState, setFocus } = form;
  const { errors, isSubmitting, submitCount } = formState;
  const element = useRef<HTMLFormElement>(null);
  useSaveKey(element);
  // A ref and not state, because it changes at once: a second submit that comes before React
  // renders again is already turned away.
  const isRunning = useRef(false);
  const pictures = useAwaitedPictures(element);
  // `isSubmitting` begins only with `handleSubmit`, so the wait for pictures before it needs a
  // sign of its own.
  const isBusy = isSaving || isSubmitting || pictures.isAwaiting;
  useEffect(() => setFocus('title'), [setFocus]);

  // Not every field takes the focus when it is faulty, and the fault may lie far from the button.
  useEffect(() => {
    // The count is 0 until the first attempt, so nothing scrolls when the form opens.
    if (submitCount) element.current?.querySelector('[data-error]')?.scrollIntoView({ block: 'center' });
  }, [submitCount]);

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (disabled || isRunning.current) return;
    isRunning.current = true;
    // `handleSubmit` takes the values as they are when it is called, so the pictures have to come
    // first. If they don't get ready, nothing is checked or saved.
    if (await pictures.areReady()) await handleSubmit(onSave)();
    isRunning.current = false;
  }

  return (
    <form ref={element} className="vostrel-testcase-editor" noValidate onSubmit={submit}>
      <fieldset className="vostrel-testcase-editor__fields" disabled={disabled}>
        <BasicInfoFields projectId={projectId} control={control} register={register} errors={errors} />
        <TestCaseStepEditor
          projectId={projectId}
          disabled={disabled}
          control={control}
          register={register}
          errors={errors}
        />
      </fieldset>
      <footer className="vostrel-testcase-editor__footer" data-stays="below">
        {props.children}
        <SubmitButton loading={isBusy} disabled={disabled} aria-keyshortcuts="Control+S Meta+S">
          {t(isNew ? 'common.register' : 'common.edit')}
        </SubmitButton>
      </footer>
    </form>
  );
}
