/*
 * Puts the credit estimate above the button that starts a run, and changes the wording once drafts
 * exist. The button gets no click handler: it relies on the form around it, whose submission
 * AiTestCaseGeneration connects to generation.start through SetupPane.
 */
import { Text } from '@mantine/core';
import { IconSparkles } from '@tabler/icons-react';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { isRefusedByService } from '../../core/transport/is-refused-by-service.ts';
import { AiCreditEstimate } from './ai-credit-estimate.tsx';
import type { DraftGeneration } from './use-draft-generation.ts';
import type { DraftReview } from './use-draft-review.ts';

type Props = {
  generation: DraftGeneration;
  review: DraftReview;
  onOpenBilling: () => void;
};

export function GenerateRow({ generation, review, onOpenBilling }: Props) {
  const { t } = useTranslation();
  // A missing estimate does not disable the button here; canStart decides.
  const { estimate, run, canStart } = generation;
  // With drafts on the list, the button offers to append and a line of help appears, which tells
  // of the limit when the review is full.
  const hasDrafts = review.drafts.length > 0;
  return (
    <>
      <AiCreditEstimate
        estimate={estimate.data}
        loading={estimate.isLoading}
        showNotCharged={isRefusedByService(run.error) && estimate.data?.enforced === true}
        onOpenBilling={onOpenBilling}
      />
      <SubmitButton
        loading={run.isPending}
        disabled={!canStart}
        leftSection={<IconSparkles size={16} aria-hidden />}
      >
        {t(hasDrafts ? 'testcases.ai.appendTestCases' : 'testcases.ai.generateTestCases')}
      </SubmitButton>
      {hasDrafts && (
        <Text size="xs" c="dimmed">
          {t(review.isFull ? 'testcases.ai.additional.limit' : 'testcases.ai.appendHelp')}
        </Text>
      )}
    </>
  );
}
