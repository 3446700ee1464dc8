import { Alert, Loader, Stack, TextInput } from '@mantine/core';
import { useDebouncedValue } from '@mantine/hooks';
import { type FormEvent, useState } from 'react';
import { PagedChoice } from '../../core/controls/paged-choice.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useDesktopQuery } from '../../core/data/reading/use-desktop-query.ts';
import { testCasePageQuery } from '../../core/data/test-cases/test-case-queries.ts';
import { useCreateMilestoneRecord } from '../../core/data/test-records/use-create-milestone-record.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { workspaceFieldClasses } from '../../core/forms/workspace-field-classes.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useLastFound } from './use-last-found.ts';

type Props = {
  projectId: string;
  runnerId: string;
  /** Off while offline. */
  enabled: boolean;
  /** Receives the id of the new record. */
  assigned: (recordId: string) => void;
};

/** Finds the test cases that a runner doesn't have yet and adds them, one at a time. */
export function RunnerCaseAssignForm({ projectId, runnerId, enabled, assigned }: Props) {
  const { t } = useTranslation();
  const [typed, setTyped] = useState('');
  const [search] = useDebouncedValue(typed, 250);
  const [page, setPage] = useState(1);
  const [caseId, setCaseId] = useState('');
  const [isMissing, setIsMissing] = useState(false);
  const list = useDesktopQuery(
    testCasePageQuery({ projectId, page, size: 20, search, excludeTestRunnerId: runnerId }),
    enabled,
  );
  const addition = useCreateMilestoneRecord(projectId, runnerId);
  const found = useLastFound(list);

  const choose = (id: string) => {
    // The answer to the last one still has to be shown.
    if (!addition.isPending) addition.reset();
    setCaseId(id);
    setIsMissing(false);
  };
  const add = async (event: FormEvent) => {
    event.preventDefault();
    if (addition.isPending) return;
    setIsMissing(!caseId);
    if (!caseId) return;
    const adding = addition.mutateAsync(caseId);
    if (!(await awaitSuccess(adding))) return;
    setCaseId((latest) => (latest === caseId ? '' : latest));
    assigned((await adding).id);
  };

  return (
    <Stack gap="xs">
      <TextInput
        classNames={workspaceFieldClasses('search-cases')}
        type="search"
        label={t('desktopWorkspace.searchCases')}
        maxLength={200}
        value={typed}
        onChange={({ currentTarget }) => {
          setTyped(currentTarget.value);
          setPage(1);
          choose('');
        }}
      />
      <form noValidate onSubmit={add} className="vostrel-runner-results__assignment">
        <PagedChoice
          classNames={workspaceFieldClasses('select-case')}
          label={t('desktopWorkspace.selectCase')}
          required
          searchable={false}
          clearable={false}
          data={found?.data.map(({ id, title, caseNumber }) => ({
            value: id,
            label: caseNumber == null ? title : `#${caseNumber} ${title}`,
          }))}
          value={caseId}
          onChange={choose}
          error={isMissing && t('desktopWorkspace.validation')}
          rightSection={found && list.isFetching && <Loader size={14} aria-label={t('common.loading')} />}
          disabled={!found}
          pages={{
            page,
            totalPages: found?.pagination.totalPages,
            onChange: (next) => {
              setPage(next);
              choose('');
            },
            disabled: !enabled,
          }}
        />
        <SubmitButton
          loading={addition.isPending}
          disabled={!enabled || list.isError || found?.data.length === 0}
        >
          {t('desktopWorkspace.assignCase')}
        </SubmitButton>
      </form>
      {!found && <QueryStateView query={list} enabled={enabled} centered={false} />}
      <WorkspaceStateView
        error={list.isError ? undefined : addition.error}
        empty={found?.data.length === 0}
        centered={false}
      />
      {addition.isSuccess && (
        <Alert color="green" role="alert">
          {t('desktopWorkspace.assigned')}
        </Alert>
      )}
    </Stack>
  );
}
