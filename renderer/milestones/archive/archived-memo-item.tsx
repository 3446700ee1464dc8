import { Avatar, Text } from '@mantine/core';
import { RichTextView } from '../../core/controls/rich-text/rich-text-view.tsx';
import type { ArchivedMemo } from '../../core/data/designs/flow-chart-snapshots.ts';
import { formatShortMoment } from '../../core/language/format-moment.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

export function ArchivedMemoItem({ memo }: { memo: ArchivedMemo }) {
  const { t, language } = useTranslation();
  const { authorName, createdAt, contentHTML } = memo;
  return (
    <article className="vostrel-milestone-archive-drawer__memo">
      <Avatar size={32}>{[...authorName][0] ?? 'U'}</Avatar>
      <div>
        <Text component="span" size="sm" fw={600}>
          {authorName || t('common.unknownUser')}
        </Text>{' '}
        <Text component="time" size="xs" c="dimmed" dateTime={createdAt}>
          {formatShortMoment(language, createdAt)}
        </Text>
        <RichTextView html={contentHTML} />
      </div>
    </article>
  );
}
