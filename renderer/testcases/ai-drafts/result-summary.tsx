/*
 * Shows the facts of one finished run as a row of badges: how many designs, rules and connections
 * went in, what was charged and which profile was used. A warning that came with the result
 * follows as an alert.
 */
import { Alert, Badge } from '@mantine/core';
import { trialTicket } from '../../core/data/ai-cases/ai-draft-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { generationPart } from './generation-classes.ts';
import type { RunResult } from './use-draft-review.ts';

/** What the last run was given and what it cost. */
export function ResultSummary({ result }: { result: RunResult }) {
  const { t } = useTranslation();
  // Credits, profile and warning may each be missing, and then leave no badge or alert. A charge
  // in trial tickets names only what remains; other units name both the charge and the new
  // balance.
  const { context, credits, usedProfileId, warning } = result;
  return (
    <>
      <div className={generationPart('summary')}>
        <Badge variant="default">{t('testcases.ai.contextDesigns', { count: context.designs })}</Badge>
        <Badge variant="default">{t('testcases.ai.contextRules', { count: context.rules })}</Badge>
        <Badge variant="default">
          {t('testcases.ai.contextConnections', { count: context.connections })}
        </Badge>
        {credits && (
          <Badge variant="light" color="teal">
            {credits.unit === trialTicket
              ? t('testcases.ai.credits.trialCharged', { remaining: credits.trialBalance })
              : t('testcases.ai.credits.charged', { charged: credits.charged, balance: credits.balance })}
          </Badge>
        )}
        {usedProfileId && <Badge variant="default">{usedProfileId}</Badge>}
      </div>
      {warning && (
        <Alert role="alert" color="yellow">
          {warning}
        </Alert>
      )}
    </>
  );
}
