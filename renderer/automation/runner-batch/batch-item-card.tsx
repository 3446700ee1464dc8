/*
 * Shows one record of a batch: its title and state, the scenario version it runs with, and the
 * verdict and links once they exist. The state comes from `progress`; a record without it is
 * waiting, or skipped once the batch has ended. Choices and clicks go up through callbacks with
 * the ids, and the card keeps no state of its own. The outcome of a finished run is also passed on
 * as news.
 */
import { Badge, Button, Card, Group, Select, Text } from '@mantine/core';
import { memo } from 'react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { TERMINAL_RUN_STATUSES } from '../../core/data/mobile-runs/mobile-run-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { useRunNews } from '../runs/followed/use-run-news.ts';
import { outcomeKey, startModeWords } from '../words/code-words.ts';
import type { BatchItemProgress } from './run-runner-batch.ts';
import type { BatchPlanEntry } from './runner-batch-planner.ts';

/**
 * A record without progress has no run status, so these two are added for it.
 */
type ItemStatus = BatchItemProgress['status'] | 'WAITING' | 'SKIPPED';

/** What is told of a record beside the state of its run. `QUEUED` must differ from the records that wait their turn. */
const itemWords: Partial<Record<ItemStatus, MessageKey>> = {
  WAITING: 'runnerBatch.status.WAITING',
  QUEUED: 'runnerBatch.status.QUEUED',
  CLEANUP: 'runnerBatch.status.CLEANUP',
};

/**
 * Statuses without an entry get a gray badge.
 */
const colors: Partial<Record<ItemStatus, string>> = {
  PREPARING: 'blue',
  RUNNING: 'blue',
  CLEANUP: 'blue',
  CANCEL_REQUESTED: 'orange',
  ERROR: 'red',
  TIMED_OUT: 'red',
};

type Props = {
  /** From 1. */
  position: number;
  entry: BatchPlanEntry;
  /**
   * While it is undefined the select gets null, which keeps it controlled and empty.
   */
  versionId: string | undefined;
  /**
   * It takes the record's id, so one function can serve all cards. `memo` compares props by
   * identity, so passing a new function on each render would make the cards render again each
   * time.
   */
  onVersionChange: (recordId: string, versionId: string) => void;
  isLocked: boolean;
  progress: BatchItemProgress | undefined;
  /** No further record will be run. */
  hasEnded: boolean;
  isCopied: boolean;
  onCopyLink: (runId: string) => void;
  onOpenRun: (runId: string) => void;
};

/** One record of the runner: what it is run with, and how that goes. */
export const BatchItemCard = memo(function BatchItemCard({ position, entry, progress, ...props }: Props) {
  const { t } = useTranslation();
  const { record, versions } = entry;
  // Also goes into the labels of the select and the buttons, which would otherwise sound the same
  // on each card.
  const title = record.testCase?.title ?? record.testCaseId;
  const status = progress?.status ?? (props.hasEnded ? 'SKIPPED' : 'WAITING');
  // A status without words of its own here, such as RUNNING or SKIPPED, takes those of the general
  // outcomes.
  const word = itemWords[status] ?? outcomeKey(status);
  const { runId, verdict } = progress ?? {};
  const hasRun = progress && TERMINAL_RUN_STATUSES.includes(progress.status);
  // Undefined until the run has ended, so there is nothing to tell before. The verdict goes before
  // the status: a COMPLETED run with the verdict FAILED gives the words for FAILED.
  useRunNews(hasRun ? `${title}: ${t(verdict ? outcomeKey(verdict) : word)}` : undefined);
  return (
    <Card component="li" withBorder padding="sm" className="vostrel-desktop-runner-batch__item">
      <Group justify="space-between" wrap="nowrap" align="flex-start">
        <Text component="h3" size="sm" fw={600} lang={writtenLanguage(title)}>
          {position}. {title}
        </Text>
        <Badge variant="light" color={colors[status] ?? 'gray'} flex="none">
          {t(word)}
        </Badge>
      </Group>
      {versions.length === 0 ? (
        <Text size="sm" c="red">
          {t('desktopRun.noVersion')}
        </Text>
      ) : (
        <Select
          size="xs"
          label={t('desktopRun.version')}
          aria-label={`${t('desktopRun.version')}: ${title}`}
          data={versions.map(({ id, versionNumber, definition }) => ({
            value: id,
            label: [
              `v${versionNumber}`,
              definition.appId,
              definition.startMode && t(startModeWords[definition.startMode]),
            ]
              .filter(Boolean)
              .join(' · '),
          }))}
          value={props.versionId ?? null}
          onChange={(id) => id && props.onVersionChange(record.id, id)}
          allowDeselect={false}
          disabled={props.isLocked}
        />
      )}
      {(verdict || runId) && (
        <Group justify="space-between">
          <Text size="sm" c={verdict === 'FAILED' ? 'red' : undefined}>
            {verdict && t('runnerBatch.verdict', { value: t(outcomeKey(verdict)) })}
          </Text>
          {runId && (
            <Group gap="xs">
              <Button
                variant="subtle"
                size="compact-xs"
                aria-label={`${t(props.isCopied ? 'runnerBatch.copied' : 'runnerBatch.viewResult')}: ${title}`}
                onClick={() => props.onCopyLink(runId)}
              >
                {t(props.isCopied ? 'runnerBatch.copied' : 'runnerBatch.viewResult')}
              </Button>
              {props.hasEnded && (
                <Button
                  variant="light"
                  size="compact-xs"
                  aria-label={`${t('runnerBatch.openRun')}: ${title}`}
                  onClick={() => props.onOpenRun(runId)}
                >
                  {t('runnerBatch.openRun')}
                </Button>
              )}
            </Group>
          )}
        </Group>
      )}
    </Card>
  );
});
