import { useForm } from 'react-hook-form';
import {
  type WebRunReviewDecisionForm,
  webReviewFormSchema,
} from '../../../core/data/web-runs/web-review-requests.ts';
import { schemaResolver } from '../../../core/forms/schema-resolver.ts';
import { useUnsavedWork } from '../../../core/forms/unsaved-work.tsx';
import { useKeptForm } from '../../../core/forms/use-kept-form.ts';

/** Holds a decision while it is written, also while the review is read anew or can't be read at all. */
export function useDecisionForm(runId: string) {
  const form = useForm<WebRunReviewDecisionForm>({
    resolver: schemaResolver(webReviewFormSchema),
    defaultValues: { status: 'APPROVED', comment: '' },
  });
  useUnsavedWork(form.formState.isDirty);
  useKeptForm(`web run review ${runId}`, form);
  return form;
}

export type DecisionFormState = ReturnType<typeof useDecisionForm>;
