import { Avatar, Badge, Button, Group, Text } from '@mantine/core';
import { IconPlayerPlay } from '@tabler/icons-react';
import { RichTextView } from '../../core/controls/rich-text/rich-text-view.tsx';
import type { MilestoneTestcaseMemo } from '../../core/data/test-records/record-memos.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import './test-record.css';

type Props = { memo: MilestoneTestcaseMemo; projectId: string; navigate: (path: string) => void };

export function MemoItem({ memo, projectId, navigate }: Props) {
  const { t } = useTranslation();
  const { author, webAutomationRun: run } = memo;
  const openRun = (runId: string) =>
    navigate(`/projects/${encodeURIComponent(projectId)}/automation-runs/${encodeURIComponent(runId)}`);
  return (
    <li className="vostrel-test-record__memo">
      <Avatar src={author?.profileImageUrl} size={32} alt="">
        {author?.name.charAt(0) || 'U'}
      </Avatar>
      <div>
        <Group gap="xs">
          <Text size="sm" fw={600}>
            {author?.name || t('common.unknownUser')}
          </Text>
          <Text size="xs" c="dimmed" component="time" dateTime={memo.createdAt}>
            {formatMoment(memo.createdAt)}
          </Text>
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
        </Group>
        <RichTextView html={memo.contentHTML} className="vostrel-test-record__memo-text" />
      </div>
    </li>
  );
}

/** "MM/DD HH:mm" in local time; a moment that can't be read is left out. */
function formatMoment(text: string): string {
  const moment = new Date(text);
  if (Number.isNaN(moment.getTime())) return '';
  const [month, day, hours, minutes] = [
    moment.getMonth() + 1,
    moment.getDate(),
    moment.getHours(),
    moment.getMinutes(),
  ].map((part) => String(part).padStart(2, '0'));
  return `${month}/${day} ${hours}:${minutes}`;
}
