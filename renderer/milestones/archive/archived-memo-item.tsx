import type { ArchivedMemo } from '../../core/data/designs/flow-chart-snapshots.ts';
import { formatShortMoment } from '../../core/language/format-moment.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { MemoEntry } from '../memo-entry.tsx';

export function ArchivedMemoItem({ memo }: { memo: ArchivedMemo }) {
  const { language } = useTranslation();
  const { authorName, createdAt, contentHTML } = memo;
  return (
    <MemoEntry
      author={{ name: authorName }}
      createdAt={createdAt}
      time={formatShortMoment(language, createdAt)}
      contentHTML={contentHTML}
    />
  );
}
