import { Avatar, Group, Text } from '@mantine/core';
import type { ReactNode } from 'react';
import { useTranslation } from '../core/language/use-translation.ts';
import { RichTextView } from '../core/rich-text/rich-text-view.tsx';
import './memo-entry.css';

type Props = {
  author: { name: string; profileImageUrl?: string | null } | null;
  createdAt: string;
  /** The same moment as it is shown. */
  time: string;
  contentHTML: string;
  /** Stands behind the time. */
  children?: ReactNode;
};

/** What somebody has noted about a test. */
export function MemoEntry({ author, createdAt, time, contentHTML, children }: Props) {
  const { t } = useTranslation();
  // No author and an empty name both become '', so one check below covers them. Spreading the name
  // takes its first whole code point, where `name[0]` could cut an emoji in half.
  const name = author?.name ?? '';
  return (
    <article className="vostrel-memo-entry">
      <Avatar src={author?.profileImageUrl} size={32} alt="">
        {[...name][0] ?? 'U'}
      </Avatar>
      <div>
        <Group gap="xs">
          <Text size="sm" fw={600}>
            {name || t('common.unknownUser')}
          </Text>
          <Text size="xs" c="dimmed" component="time" dateTime={createdAt}>
            {time}
          </Text>
          {children}
        </Group>
        <RichTextView html={contentHTML} className="vostrel-memo-entry__text" />
      </div>
    </article>
  );
}
