/*
 * Shows how a run of the model is going: a heading with the counts and the time, then one row for
 * each expected exchange. The state of a row is worked out from two running counts, sent and
 * received, and from whether the run is still pending. Nothing is timed here; the elapsed time and
 * the delay come from the parent.
 */
import { Badge, Loader, Paper, Text } from '@mantine/core';
import type { AiDraftProgress } from '../../core/data/ai-cases/draft-progress.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { generationPart } from './generation-classes.ts';

type Props = {
  progress: Pick<AiDraftProgress, 'sent' | 'received'>;
  pending: boolean;
  failed: boolean;
  elapsedMs: number;
  /** Nothing has been heard for a while. */
  updateDelayed: boolean;
  /** Detailed drafts take a second exchange, titles do not. */
  detailed: boolean;
};

/** How far the service and its model are, or how the last run ended. */
export function AiGenerationProgress(props: Props) {
  const { progress, pending, failed, elapsedMs, updateDelayed, detailed } = props;
  const { sent, received } = progress;
  const { t } = useTranslation();
  // Shown only once the run is no longer pending.
  const outcome = failed ? 'testcases.ai.progress.failed' : 'testcases.ai.progress.completed';
  // The order matters: the position of an exchange is the number that stateOf compares with the
  // counts.
  const exchanges = detailed ? (['draft', 'review'] as const) : (['titles'] as const);

  // Takes a position from 0, so an exchange is done once the count is greater than it. With sent 2
  // and received 1, the draft at 0 is received and the review at 1 is waiting, or interrupted if
  // the run has ended.
  function stateOf(exchange: number) {
    // Tested first, since an exchange that was answered has been sent too and would otherwise pass
    // for waiting.
    if (received > exchange) return 'received';
    if (sent > exchange) return pending ? 'waiting' : 'interrupted';
    // Not sent yet. A run that ends early leaves its later exchanges in this state.
    return 'queued';
  }

  return (
    <Paper withBorder p="md" radius="md" className={generationPart('progress')}>
      <div className={generationPart('progress-head')}>
        {pending && <Loader size="xs" aria-hidden />}
        <Text size="sm" fw={600}>
          {t(pending ? 'testcases.ai.loading.generate' : outcome)}
        </Text>
        <Badge variant="light" color="gray">
          {t('testcases.ai.progress.count', { sent, received })}
        </Badge>
        <Text size="xs" c="dimmed" className={generationPart('progress-time')}>
          {t('testcases.ai.progress.elapsed', { time: minutesAndSeconds(elapsedMs) })}
        </Text>
      </div>
      {exchanges.map((exchange, index) => {
        const state = stateOf(index);
        return (
          <div key={exchange} className={generationPart('progress-row')}>
            <Text size="sm">{t(`testcases.ai.progress.${exchange}`)}</Text>
            <Badge variant="light" color={state === 'received' ? 'teal' : 'gray'}>
              {t(`testcases.ai.progress.${state}`)}
            </Badge>
          </div>
        );
      })}
      {pending && sent === 0 && (
        <Text size="xs" c="dimmed">
          {t('testcases.ai.progress.preparing')}
        </Text>
      )}
      {updateDelayed && (
        <Text size="xs" className={generationPart('progress-delayed')}>
          {t('testcases.ai.progress.delayed')}
        </Text>
      )}
    </Paper>
  );
}

/**
 * Whole seconds, rounded down: 125000 ms gives 125 seconds, so 2 and 5, shown as 02:05. Minutes do
 * not roll over into hours, so 3725000 ms reads 62:05.
 */
function minutesAndSeconds(ms: number): string {
  const seconds = Math.floor(ms / 1000);
  return [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, '0')).join(':');
}
