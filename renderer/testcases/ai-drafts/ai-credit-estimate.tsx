/*
 * Shows the estimated cost of a run next to what the user has left, in trial tickets or in
 * credits. It goes from a skeleton while loading, to nothing without an estimate, to the summary
 * with its notices. It computes no cost itself: the amounts and the verdict on them are read from
 * the estimate.
 */
import { Alert, Anchor, Skeleton, Text } from '@mantine/core';
import type { CreditEstimate } from '../../core/data/ai-cases/ai-credits.ts';
import { trialTicket } from '../../core/data/ai-cases/ai-draft-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  estimate: CreditEstimate | undefined;
  loading: boolean;
  /** The last run failed and cost nothing. */
  showNotCharged: boolean;
  /**
   * Called by the purchase button, which appears only when the credits are enforced and do not
   * suffice.
   */
  onOpenBilling: () => void;
};

const block = 'vostrel-testcase-ai-credit-estimate';

/** Says what a run will cost before it starts. */
export function AiCreditEstimate({ estimate, loading, showNotCharged, onOpenBilling }: Props) {
  const { t } = useTranslation();
  if (loading) return <Skeleton className={`${block}__loading`} height={20} width="70%" aria-busy />;
  // Reached once loading is over without an estimate. The notice that nothing was charged is then
  // left out as well.
  if (!estimate) return null;

  // The unit decides which balance is shown: trialBalance for a trial ticket, balance otherwise.
  // Without enforcement a dimmed line says so, and a shortfall raises no alert. With enforcement
  // the alert appears only when the balance is not sufficient.
  const { chargeUnit, estimatedCredits, wallet, enforced, sufficient, shortfall } = estimate;
  return (
    <div className={block}>
      <Text size="sm" className={`${block}__summary`}>
        {chargeUnit === trialTicket
          ? t('testcases.ai.credits.trialSummary', {
              estimate: estimatedCredits,
              remaining: wallet.trialBalance,
            })
          : t('testcases.ai.credits.summary', { estimate: estimatedCredits, balance: wallet.balance })}
      </Text>
      {!enforced && (
        <Text size="sm" c="dimmed">
          {t('testcases.ai.credits.notEnforced')}
        </Text>
      )}
      {enforced && !sufficient && (
        <Alert role="alert" color="orange" title={t('testcases.ai.credits.insufficientTitle')} mt="xs">
          {t('testcases.ai.credits.insufficient', { shortfall })}{' '}
          <Anchor component="button" type="button" size="sm" onClick={onOpenBilling}>
            {t('testcases.ai.credits.purchase')}
          </Anchor>
        </Alert>
      )}
      {showNotCharged && (
        <Text size="sm" role="alert" className={`${block}__not-charged`}>
          {t('testcases.ai.credits.notCharged')}
        </Text>
      )}
    </div>
  );
}
