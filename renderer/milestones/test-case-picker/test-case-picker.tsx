/*
 * Lets a user tick test cases for a runner and saves just the difference from the records the
 * runner already has. Two reads feed it, the project's snapshot of test cases and the runner's
 * records, and the panes appear once both are there. The state holds picks alone; `comparePicks`
 * derives from them and the records what is selected, added and removed. Those lists drive the
 * summary, the save button and the mark for unsaved work.
 */
import { Alert, Button, Center, Group, Loader, Text } from '@mantine/core';
import { useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { announce } from '../../core/controls/news/announce.ts';
import { useTestCaseEditorSnapshot } from '../../core/data/test-cases/test-cases.ts';
import type { TestCaseExchange } from '../../core/data/test-records/exchange-test-cases.ts';
import { isWhole, runnerRecordsQuery } from '../../core/data/test-records/runner-records.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { useLeaveForms, useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useKeptWork } from '../../core/session/kept-work.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { comparePicks, type Picks, togglePick } from './picked-test-cases.ts';
import { PickerPanes } from './picker-panes.tsx';
import './test-case-picker.css';

type Props = {
  projectId: string;
  runnerId: string;
  readOnly: boolean;
  isSaving: boolean;
  onCancel: () => void;
  /** Tells of a failure by itself. */
  onSave: (change: TestCaseExchange) => Promise<unknown>;
};

const noPicks: Picks = new Map();
const part = (name: string) => `vostrel-runner-testcase-picker__${name}`;

export function TestCasePicker({ projectId, runnerId, readOnly, isSaving, onCancel, onSave }: Props) {
  const { t } = useTranslation();
  const isOnline = useOnlineStatus();
  const leaveForm = useLeaveForms();
  const snapshotQuery = useTestCaseEditorSnapshot(projectId);
  const recordsQuery = useQuery(runnerRecordsQuery(projectId, runnerId));
  // Data that does not pass `isWhole` counts as not loaded: the loader stays and saving stays
  // disabled.
  const records = isWhole(recordsQuery.data) ? recordsQuery.data?.data : undefined;
  // Reads `picks`, which is declared below, so it may be called only after this render has passed
  // that line. An empty map gives undefined, so there is nothing to keep.
  const readPicks = (): Picks | undefined => (picks.size > 0 ? picks : undefined);
  const kept = useKeptWork(`test cases of ${runnerId}`, readPicks);
  const [picks, setPicks] = useState(kept ?? noPicks);
  // Before the records arrive the comparison runs against an empty list, so the counts are
  // provisional; the save button also demands `records`. The fallback stands inside the memo, as a
  // new array among the dependencies would defeat it.
  const { selectedIds, added, removed } = useMemo(() => comparePicks(records ?? [], picks), [records, picks]);
  const hasChanged = added.length > 0 || removed.length > 0;
  useUnsavedWork(hasChanged);

  const queries = [snapshotQuery, recordsQuery];
  // A failure matters only while there is nothing to show; data from an earlier read keeps the
  // panes in place. The reason is set by a failed attempt, so the alert can come before all
  // retries are used up.
  const hasFailed = Boolean(
    (snapshotQuery.failureReason && !snapshotQuery.data) || (recordsQuery.failureReason && !records),
  );
  const { data: snapshot } = snapshotQuery;
  const summary = t('testRunners.testcaseSelectionSummary', {
    selected: selectedIds.length,
    added: added.length,
    removed: removed.length,
  });

  async function save(): Promise<void> {
    // Removal goes by record and adding by test case, as an added case has no record here yet. One
    // case unticked and two ticked give one record id and two test case ids.
    const change = { removedRecordIds: removed.map(({ id }) => id), addedTestCaseIds: added };
    // The announcement uses the summary of the render in which saving began, so its counts stay
    // those of the saved change even if the records are read again meanwhile.
    if (await awaitSuccess(onSave(change))) announce(t('common.news.saved', { title: summary }));
  }

  return (
    <div className={part('root')}>
      <Text size="sm" c="dimmed">
        {t('testRunners.testcaseSelectionHelp')}
      </Text>
      {hasFailed ? (
        <Alert role="alert" color="orange" title={t('common.error')}>
          <Text size="sm">{t('testRunners.testcaseSelectionLoadError')}</Text>
          <Button
            variant="default"
            size="xs"
            mt="sm"
            loading={queries.some(({ isFetching }) => isFetching)}
            onClick={() => {
              // Reads both again, including one that had succeeded. The promises are dropped
              // because the outcome comes back through the state of the queries.
              for (const query of queries) void query.refetch();
            }}
          >
            {t('common.retry')}
          </Button>
        </Alert>
      ) : snapshot && records ? (
        <PickerPanes
          projectId={projectId}
          snapshot={snapshot}
          selectedIds={selectedIds}
          onToggle={(id) => setPicks(togglePick(picks, id, selectedIds.includes(id)))}
          isDisabled={isSaving}
        />
      ) : (
        <Center className={part('loading')}>
          <Loader aria-label={t('common.loading')} />
        </Center>
      )}
      <Group justify="space-between">
        <Text size="sm" aria-live="polite">
          {summary}
        </Text>
        <Group gap="xs">
          <Button variant="default" disabled={isSaving} onClick={() => leaveForm(onCancel)}>
            {t('common.cancel')}
          </Button>
          <Button
            loading={isSaving}
            disabled={readOnly || !isOnline || !records || !snapshot || hasFailed || !hasChanged}
            onClick={() => void save()}
          >
            {t('testRunners.saveTestcaseSelection')}
          </Button>
        </Group>
      </Group>
    </div>
  );
}
