import { Alert, Badge, Button, Loader, Text, Title } from '@mantine/core';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { lastKnown } from '../../../core/data/mobile-runs/last-known.ts';
import { useWebRunReviews } from '../../../core/data/web-runs/use-web-run-reviews.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { AppliedResult, ReviewHistory } from './review-history.tsx';
import { useDecisionForm } from './use-decision-form.ts';
import { WebRunReviewActions } from './web-run-review-actions.tsx';
import './web-run-review.css';

type Props = {
  projectId: string;
  runId: string;
  enabled: boolean;
  /** Nothing of the run is left on its computer; until then the service takes no decision. */
  isCleanedUp: boolean;
};

/** Lets a person judge a finished run and put its results into the test record. */
export function WebRunReviewPanel({ projectId, runId, enabled, isCleanedUp }: Props) {
  const { t } = useTranslation();
  const [refreshes, setRefreshes] = useState(0);
  const reviews = useWebRunReviews(projectId, runId, enabled);
  const { isFetching, isError } = reviews;
  const pages = lastKnown(reviews)?.pages ?? [];
  const [view] = pages;
  // Said together with what was applied, as it is a success.
  const isApplied = view?.blockingReason === 'ALREADY_APPLIED' && view.application !== null;
  const decision = useDecisionForm(runId, view?.reviewStatus);

  const refresh = async () => {
    const { isError } = await reviews.refetch();
    if (!isError) setRefreshes((count) => count + 1);
  };
  const readAgain = useEffectEvent(() => void (enabled && reviews.refetch()));
  const wasCleanedUp = useRef(isCleanedUp);
  useEffect(() => {
    if (isCleanedUp && !wasCleanedUp.current) readAgain();
    wasCleanedUp.current = isCleanedUp;
  }, [isCleanedUp]);

  return (
    <section className="vostrel-web-run-review">
      <div className="vostrel-web-run-review__head">
        <Title order={3} size="h4">
          {t('webReview.title')}
        </Title>
        <Button variant="default" size="xs" disabled={!enabled || isFetching} onClick={() => void refresh()}>
          {t('webExecution.refresh')}
        </Button>
      </div>
      {reviews.isLoading && <Loader size="sm" aria-label={t('common.loading')} />}
      {enabled && isError && (
        <Alert color="yellow" role="alert">
          {t('webReview.loadError')}
        </Alert>
      )}
      {view && (
        <>
          <Badge variant="light">{t(`webReview.status.${view.reviewStatus}`)}</Badge>
          <Text size="sm" c="dimmed">
            {t('webReview.notice')}
          </Text>
          {view.blockingReason && !isApplied && (
            <Alert color="yellow">{t(`webReview.block.${view.blockingReason}`)}</Alert>
          )}
          <WebRunReviewActions
            projectId={projectId}
            runId={runId}
            view={view}
            decision={decision}
            refreshes={refreshes}
            isRefreshing={isFetching}
            refresh={reviews.refetch}
          />
          {view.application && <AppliedResult application={view.application} />}
          <ReviewHistory pages={pages} reviews={reviews} />
        </>
      )}
    </section>
  );
}
