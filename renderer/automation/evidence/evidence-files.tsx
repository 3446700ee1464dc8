/*
 * Lists an attempt's files page by page and opens the one that the user picks. The pages are
 * joined into one list, in which a repeated id keeps its first place but takes its later record.
 * That list feeds the cards, the wait for late files and the check of a fetched file. Failures of
 * the listing and problems with a single file share one alert.
 */
import { Alert, Button, Group, Loader, Text } from '@mantine/core';
import type { QueryKey } from '@tanstack/react-query';
import { lastKnown } from '../../core/data/mobile-runs/last-known.ts';
import { type EvidenceApi, useAttemptEvidence } from '../../core/data/mobile-runs/use-attempt-evidence.ts';
import { describeApiError } from '../../core/errors/describe-api-error.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { isFinalFailure } from '../../core/transport/is-final-failure.ts';
import { EvidenceCard } from './evidence-card.tsx';
import { EvidencePicture } from './evidence-picture.tsx';
import { useArrivingFiles } from './use-arriving-files.ts';
import { useEvidenceFile } from './use-evidence-file.ts';
import { useNextMoment } from './use-next-moment.ts';

type Props = { api: EvidenceApi; scopeKey: QueryKey; attemptId: string; isOver?: boolean };

/**
 * An attempt counts as ended unless the caller says otherwise.
 */
export function EvidenceFiles({ api, scopeKey, attemptId, isOver = true }: Props) {
  const { t, language } = useTranslation();
  const { files, content } = useAttemptEvidence(api, scopeKey, attemptId, true);
  // Undefined until a page has been read, which keeps the count and the text for an empty list
  // from showing too early.
  const pages = lastKnown(files)?.pages;
  // A file that was registered while the pages were read can stand on two of them.
  const items = [...new Map(pages?.flatMap((page) => page.items).map((item) => [item.id, item])).values()];
  // An attempt's last files can come after its end, when the list may still be empty; this hook
  // gets the means to read it again.
  useArrivingFiles(isOver, items.length > 0, () => void files.refetch());
  // Items read earlier can still be listed after a final failure, but none of them may be opened
  // then.
  const isAllowed = !isFinalFailure(files.error);
  const { picture, problem, ...file } = useEvidenceFile(content, items, isAllowed);
  // The open picture is added because its record may have left the list, and its expiry has to be
  // noticed all the same. Items without an expiry add nothing: a time and a null give a list of
  // one.
  useNextMoment([...items, ...(picture ? [picture.item] : [])].flatMap(({ expiresAt }) => expiresAt ?? []));

  // An error of the listing comes before one of a file. A problem that carries a `messageKey`
  // instead of an error is left to `message`, which shows it only when there is no failure.
  const failure = files.error ?? (problem && 'error' in problem ? problem.error : undefined);
  const message = () => {
    if (failure) return describeApiError(failure, language).message;
    return problem && 'messageKey' in problem && t(problem.messageKey);
  };
  return (
    <>
      <Group justify="space-between">
        <Text size="sm">{pages && t('mobileEvidence.count', { count: String(pages[0]?.total ?? 0) })}</Text>
        <Button
          size="xs"
          variant="default"
          loading={files.isRefetching && !files.isFetchingNextPage}
          onClick={() => void files.refetch()}
        >
          {t('desktopRun.refresh')}
        </Button>
      </Group>
      {files.isPending && <Loader size="sm" aria-label={t('common.loading')} />}
      {message() && (
        <Alert color="red" role="alert">
          {message()}
        </Alert>
      )}
      {pages && items.length === 0 && <Text size="sm">{t('mobileEvidence.empty')}</Text>}
      {items.length > 0 && (
        <ul className="vostrel-mobile-evidence__list">
          {items.map((item) => (
            <EvidenceCard
              key={item.id}
              item={item}
              canOpen={isAllowed && !file.isFetching}
              onOpen={(use) => void file.open(item, use)}
            />
          ))}
        </ul>
      )}
      {files.hasNextPage && (
        <Button
          size="xs"
          variant="default"
          loading={files.isFetchingNextPage}
          onClick={() => void files.fetchNextPage()}
        >
          {t('mobileEvidence.more')}
        </Button>
      )}
      <EvidencePicture
        file={picture?.file ?? null}
        onClose={file.closePicture}
        onUnreadable={file.refusePicture}
      />
    </>
  );
}
