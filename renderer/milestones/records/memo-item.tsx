/*
 * Renders one memo as a list item, with its time in short form. A memo that comes with a web
 * automation run also gets two badges, for its source and review status, and a button that leads
 * to the run.
 */
import { Badge, Button } from '@mantine/core';
import { IconPlayerPlay } from '@tabler/icons-react';
import type { MilestoneTestcaseMemo } from '../../core/data/test-records/record-memos.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { MemoEntry } from '../memo-entry.tsx';

type Props = { memo: MilestoneTestcaseMemo; projectId: string; navigate: (path: string) => void };

export function MemoItem({ memo, projectId, navigate }: Props) {
  const { t } = useTranslation();
  // The run is taken out so that MemoEntry gets the other fields of the memo without it.
  const { webAutomationRun: run, ...entry } = memo;
  const openRun = (runId: string) =>
    navigate(`/projects/${encodeURIComponent(projectId)}/automation-runs/${encodeURIComponent(runId)}`);
  return (
    <li>
      <MemoEntry {...entry} time={toMemoTime(entry.createdAt)}>
        {run && (
          <>
            <Badge variant="light">{t('webReview.aiSource')}</Badge>
            <Badge variant="outline">{t(`webReview.status.${run.reviewStatus}`)}</Badge>
            <Button
              size="compact-xs"
              variant="subtle"
              leftSection={<IconPlayerPlay size={14} aria-hidden />}
              onClick={() => openRun(run.id)}
            >
              {t('webExecution.monitor')}
            </Button>
          </>
        )}
      </MemoEntry>
    </li>
  );
}

/** "MM/DD HH:mm" in local time; a moment that can't be read is left out. */
function toMemoTime(text: string): string {
  const moment = new Date(text);
  // An unreadable text gives an invalid Date whose parts are all NaN, which would otherwise be
  // printed as "NaN/NaN NaN:NaN".
  if (Number.isNaN(moment.getTime())) return '';
  // getMonth counts from 0, hence the 1 added: 5 March, 9:07 gives 3, 5, 9, 7 and ends as "03/05
  // 09:07".
  const [month, day, hours, minutes] = [
    moment.getMonth() + 1,
    moment.getDate(),
    moment.getHours(),
    moment.getMinutes(),
  ].map((part) => String(part).padStart(2, '0'));
  return `${month}/${day} ${hours}:${minutes}`;
}
