import { useEffect, useEffectEvent } from 'react';
import type { WebReviewStatus } from '../../../../shared/contracts/web-runs/web-run.ts';
import {
  type WebRunReviewDecisionForm,
  webReviewFormSchema,
} from '../../../core/data/web-runs/web-review-requests.ts';
import { schemaResolver } from '../../../core/forms/schema-resolver.ts';
import { useKeptForm } from '../../../core/forms/use-kept-form.ts';

type Decision = WebRunReviewDecisionForm['status'];

/**
 * Holds a decision while it is written, also while the review is read anew or can't be read at all. A new one begins
 * with the decision that stands: who only adds a reason must not turn it round.
 */
export function useDecisionForm(runId: string, reviewStatus: WebReviewStatus | undefined) {
  const standing = reviewStatus === 'PENDING' ? undefined : reviewStatus;
  const { form } = useKeptForm<WebRunReviewDecisionForm, WebRunReviewDecisionForm>({
    name: `web run review ${runId}`,
    resolver: schemaResolver(webReviewFormSchema),
    initial: { status: standing ?? 'APPROVED', comment: '' },
  });
  const { isDirty, defaultValues } = form.formState;

  const beginWith = (status: Decision) => form.reset({ status, comment: '' });
  const follow = useEffectEvent(() => {
    if (standing && standing !== defaultValues?.status && !isDirty) beginWith(standing);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another decision has something to follow.
  useEffect(() => follow(), [standing]);
  return { form, beginWith };
}

export type DecisionFormState = ReturnType<typeof useDecisionForm>['form'];
