import { MultiSelect, Stack } from '@mantine/core';
import { useMemo } from 'react';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { storedTestCases } from '../../core/data/test-cases/test-case-patch.ts';
import { useTestCaseEditorSnapshot } from '../../core/data/test-cases/test-cases.ts';
import { workspaceFieldClasses } from '../../core/forms/workspace-field-classes.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  projectId: string;
  value: string[];
  onChange: (ids: string[]) => void;
  error: string | undefined;
  disabled: boolean;
};

/** A longer list is of no use to the eye and takes long to draw; typing leads to the rest. */
const mostShown = 100;

export function TestCasesSelect({ projectId, value, onChange, error, disabled }: Props) {
  const { t } = useTranslation();
  const snapshot = useTestCaseEditorSnapshot(projectId);
  const testCases = snapshot.data?.testCases;
  // The same list at each drawing, as the widget kit goes through all of another one.
  const data = useMemo(
    () => storedTestCases(testCases).map(({ id, title }) => ({ value: id, label: title })),
    [testCases],
  );
  const isEachChosen = value.length > 0 && value.length === data.length;
  return (
    <Stack gap="xs">
      <MultiSelect
        classNames={workspaceFieldClasses('cases')}
        label={t('desktopWorkspace.cases')}
        data={data}
        value={value}
        onChange={onChange}
        searchable
        hidePickedOptions
        clearable
        clearButtonProps={{ 'aria-label': t('desktopWorkspace.clear') }}
        limit={mostShown}
        // Once all are chosen, the list goes instead of covering what comes next.
        nothingFoundMessage={!isEachChosen && t('desktopWorkspace.empty')}
        error={error}
        disabled={disabled || !snapshot.data}
      />
      <QueryStateView query={snapshot} enabled={!disabled} centered={false} />
    </Stack>
  );
}
