/*
 * Shows the memos of a record page by page, with a composer beneath them. The page number is the
 * state kept here: it goes into useRecordMemos, PageControl changes it, and adding a memo sets it
 * back to 1. A test case without a record has no memos to load, so the empty notice shows at once
 * and the composer is still offered.
 */
import { Text, Title } from '@mantine/core';
import { useState } from 'react';
import { PageControl } from '../../core/controls/page-control.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';
import { useRecordMemos } from '../../core/data/test-records/record-memos.ts';
import type { RecordPlace } from '../../core/data/test-records/record-place.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { MemoComposer } from './memo-composer.tsx';
import { MemoItem } from './memo-item.tsx';
import './test-record.css';

type Props = {
  place: RecordPlace;
  record: MilestoneTestcaseRecord | undefined;
  readOnly: boolean;
  navigate: (path: string) => void;
};

/** What was noted about a test case in a runner, and the place to add to it. */
export function MemoThread({ place, record, readOnly, navigate }: Props) {
  const { t } = useTranslation();
  const [page, setPage] = useState(1);
  const memos = useRecordMemos(record?.id ?? '', place.projectId, page);
  // Until an answer is there, the list is empty and the total is 0. A total of 0 is therefore no
  // proof that there are no memos, which is why the empty notice also waits for isSuccess when
  // there is a record.
  const { data = [], total = 0, pagination } = memos.data ?? {};
  return (
    <section className="vostrel-test-record__section">
      <Title order={3} size="h5">
        {t('milestones.memoComments', { count: total })}
      </Title>
      <QueryStateView query={memos} enabled={record !== undefined} />
      {data.length > 0 && (
        <ul className="vostrel-test-record__memos">
          {data.map((memo) => (
            <MemoItem key={memo.id} memo={memo} projectId={place.projectId} navigate={navigate} />
          ))}
        </ul>
      )}
      {total === 0 && (memos.isSuccess || !record) && (
        <Text size="sm" c="dimmed">
          {t('milestones.noMemos')}
        </Text>
      )}
      <PageControl totalPages={pagination?.totalPages} page={page} onChange={setPage} />
      <MemoComposer place={place} record={record} readOnly={readOnly} onAdded={() => setPage(1)} />
    </section>
  );
}
