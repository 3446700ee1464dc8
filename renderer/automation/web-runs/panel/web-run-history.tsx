/*
 * Lists the runs of a paged history query, with the time, state and verdict of each and a button
 * that hands its id to openRun. Older pages are fetched on request and join the same list.
 */
import { Badge, Button, Text } from '@mantine/core';
import type { useWebRunHistory } from '../../../core/data/web-runs/use-web-run-history.ts';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { WebVerdictBadge } from '../web-verdict-badge.tsx';

type Props = { history: ReturnType<typeof useWebRunHistory>; openRun: (runId: string) => void };

export function WebRunHistory({ history, openRun }: Props) {
  const { t, language } = useTranslation();
  // An error replaces the whole list, even when earlier pages are loaded, because the query keeps
  // its data beside the error of a failed refetch or a failed next page.
  if (history.isError) return <Text size="sm">{t('webExecution.connectionError')}</Text>;
  // Pages of 20 and 5 runs become one list of 25, in page order.
  const runs = history.data?.pages.flatMap((page) => page.runs) ?? [];
  // The empty message waits for data, so nothing is claimed while the first page loads. The button
  // label includes the time because its visible text is the same in each row.
  return (
    <>
      {history.data && runs.length === 0 && <Text size="sm">{t('webExecution.noHistory')}</Text>}
      {runs.length > 0 && (
        <ul className="vostrel-web-execution-panel__history">
          {runs.map(({ id, createdAt, status, verdict }) => (
            <li key={id} className="vostrel-web-execution-panel__run">
              <Text size="sm">{formatMoment(language, createdAt)}</Text>
              <Badge variant="light">{t(`webExecution.state.${status}`)}</Badge>
              <WebVerdictBadge verdict={verdict} />
              <Button
                variant="subtle"
                size="xs"
                aria-label={`${t('webExecution.monitor')}: ${formatMoment(language, createdAt)}`}
                onClick={() => openRun(id)}
              >
                {t('webExecution.monitor')}
              </Button>
            </li>
          ))}
        </ul>
      )}
      {history.hasNextPage && (
        <Button
          variant="default"
          size="xs"
          loading={history.isFetchingNextPage}
          onClick={() => void history.fetchNextPage()}
        >
          {t('webExecution.older')}
        </Button>
      )}
    </>
  );
}
