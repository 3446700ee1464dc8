/*
 * Shows the wait for the model and then its outcome, switching from one to the other as soon as a
 * count arrives. Until then a timer moves the bar, which says nothing about the real state of the
 * work.
 */
import { Button, Loader, Progress, Skeleton, Text, Title } from '@mantine/core';
import { useInterval } from '@mantine/hooks';
import { IconCircleCheck } from '@tabler/icons-react';
import { useState } from 'react';
import { useAnnouncement } from '../../core/controls/news/use-announcement.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  /** Absent while the model is at work. */
  createdCount: number | undefined;
  onBack: () => void;
};

export function AiConnectionRun({ createdCount, onBack }: Props) {
  const { t } = useTranslation();
  // The service tells nothing on the way; the bar only shows that time passes.
  const [progress, setProgress] = useState(16);
  // Starts at 16 and gains 3 every 900 ms, so it reaches 88 after 24 ticks, about 22 seconds, and
  // stays there. The last stretch to 100 is left for the real result.
  useInterval(() => setProgress((value) => Math.min(88, value + 3)), 900, { autoInvoke: true });
  // Compares with undefined, as a count of 0 is a finished run too.
  const isDone = createdCount !== undefined;
  // Both 0 and undefined choose the second text, but while the count is undefined the text is
  // neither shown nor announced.
  const result = createdCount
    ? t('designs.aiConnection.complete', { count: createdCount })
    : t('designs.aiConnection.noNewConnections');
  useAnnouncement(isDone ? result : undefined);
  return (
    <div className="vostrel-ai-connection__card">
      {isDone ? (
        <>
          <IconCircleCheck size={40} color="var(--mantine-color-green-filled)" aria-hidden />
          <Title order={3} size="h4">
            {t('designs.aiConnection.completeTitle')}
          </Title>
          <Text size="sm">{result}</Text>
        </>
      ) : (
        <>
          <Loader size="sm" />
          <Text size="sm">{t('designs.aiConnection.loading.analyzing')}</Text>
        </>
      )}
      <Progress
        value={isDone ? 100 : progress}
        striped={!isDone}
        animated={!isDone}
        aria-label={t('designs.aiConnection.step.apply')}
      />
      {isDone ? (
        <Button onClick={onBack}>{t('designs.aiConnection.backToDesigns')}</Button>
      ) : (
        <>
          <Skeleton height={48} />
          <Skeleton height={48} />
        </>
      )}
    </div>
  );
}
