import { Alert, Badge, Button, Text, Title } from '@mantine/core';
import type { useWebRunReviews } from '../../../core/data/web-runs/use-web-run-reviews.ts';
import type {
  WebResultApplication,
  WebReviewDecision,
  WebRunReviewView,
} from '../../../core/data/web-runs/web-review-records.ts';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { writtenLanguage } from '../../../core/language/written-language.ts';

export function AppliedResult({ application }: { application: WebResultApplication }) {
  const { t, language } = useTranslation();
  const { actor, before, after, selectedStepIds, createdAt } = application;
  return (
    <Alert color="green">
      <Text size="sm">{t('webReview.block.ALREADY_APPLIED')}</Text>
      <Text size="sm">
        {t('webReview.applied', {
          count: selectedStepIds.length,
          time: formatMoment(language, createdAt),
          actor: actor?.name ?? t('common.unknownUser'),
        })}
      </Text>
      <Text size="sm">
        {t(`webReview.record.${before.status}`)} → {t(`webReview.record.${after.status}`)}
      </Text>
    </Alert>
  );
}

type Props = { pages: WebRunReviewView[]; reviews: ReturnType<typeof useWebRunReviews> };

/** Every decision so far, the latest first. */
export function ReviewHistory({ pages, reviews }: Props) {
  const { t } = useTranslation();
  return (
    <section className="vostrel-web-run-review__part">
      <Title order={4} size="h5">
        {t('webReview.history')}
      </Title>
      {pages[0]?.decisions.length === 0 && <Text size="sm">{t('webReview.noHistory')}</Text>}
      <ol className="vostrel-web-run-review__proposals">
        {pages
          .flatMap(({ decisions }) => decisions)
          .map((decision) => (
            <Decision key={decision.id} decision={decision} />
          ))}
      </ol>
      {reviews.hasNextPage && (
        <Button
          variant="default"
          size="xs"
          w="fit-content"
          loading={reviews.isFetchingNextPage}
          onClick={() => void reviews.fetchNextPage()}
        >
          {t('webExecution.older')}
        </Button>
      )}
    </section>
  );
}

function Decision({ decision }: { decision: WebReviewDecision }) {
  const { t, language } = useTranslation();
  const { status, version, actor, createdAt, comment } = decision;
  return (
    <li className="vostrel-web-run-review__line">
      <Badge variant="light" color={status === 'APPROVED' ? 'green' : 'red'}>
        {t(`webReview.status.${status}`)} · v{version}
      </Badge>
      <Text size="sm">{actor?.name ?? t('common.unknownUser')}</Text>
      <Text size="sm" c="dimmed">
        {formatMoment(language, createdAt)}
      </Text>
      {comment && (
        <Text size="sm" className="vostrel-web-run-review__comment" lang={writtenLanguage(comment)}>
          {comment}
        </Text>
      )}
    </li>
  );
}
