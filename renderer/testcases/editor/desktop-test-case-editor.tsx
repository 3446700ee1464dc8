import { Alert, Button } from '@mantine/core';
import { isAxiosError } from 'axios';
import { useEffect, useState } from 'react';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useCreateTestCase } from '../../core/data/test-cases/add-test-case.ts';
import { contentOfStored, useUpdateTestCase } from '../../core/data/test-cases/change-test-case.ts';
import type { TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import { isSameValue } from '../../core/data/writes/same-value.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { lastTestCase } from '../last-test-case.ts';
import type { TestCaseEditorPayload } from './editor-payload.ts';
import { TestCaseEditorForm } from './test-case-editor-form.tsx';

/** Mount it with a key of "new" or the test case's id: it takes the record once and keeps what is typed. */
export type DesktopTestCaseEditorProps = {
  projectId: string;
  /** As just read from the service; absent for a new test case. */
  testCase?: TestCaseDetail;
  /** Where a new test case begins. */
  initialSectionId?: string | null;
  /** The user's role allows no writing. */
  disabled?: boolean;
  /** Called after a successful save. */
  close: () => void;
  onCancel: () => void;
  onSavingChange: (isSaving: boolean) => void;
  onDirtyChange: (isDirty: boolean) => void;
};

export function DesktopTestCaseEditor(props: DesktopTestCaseEditorProps) {
  const { projectId, testCase, disabled = false, onSavingChange } = props;
  const { t } = useTranslation();
  const [isSaving, setIsSaving] = useState(false);
  const create = useCreateTestCase();
  const update = useUpdateTestCase(projectId);
  const failure = create.error ?? update.error;
  useEffect(() => {
    lastTestCase.id = testCase?.id ?? '';
  }, [testCase]);

  async function save(payload: TestCaseEditorPayload): Promise<void> {
    setIsSaving(true);
    onSavingChange(true);
    try {
      if ('expectedUpdatedAt' in payload && testCase) {
        const seen = contentOfStored(testCase);
        const { projectId: _project, expectedUpdatedAt: _version, ...content } = payload;
        const changes = Object.entries(content).filter(
          ([field, value]) => !isSameValue(value, seen[field as keyof typeof seen]),
        );
        const change = Object.fromEntries(changes);
        await update.mutateAsync({ seen: { ...testCase, steps: seen.steps }, change });
      } else if ('idempotencyKey' in payload) {
        lastTestCase.id = (await create.mutateAsync(payload)).id;
      }
      props.close();
    } finally {
      setIsSaving(false);
      onSavingChange(false);
    }
  }

  const isConflict = isAxiosError(failure) && failure.response?.status === 409;
  return (
    <TestCaseEditorForm
      projectId={projectId}
      testCase={testCase}
      initialSectionId={props.initialSectionId}
      disabled={disabled}
      isLoading={isSaving}
      onSave={save}
      onDirtyChange={props.onDirtyChange}
    >
      <div className="vostrel-testcase-editor__outcome" aria-live="polite">
        {isConflict && <Alert color="orange">{t('desktopWorkspace.conflict')}</Alert>}
        <WorkspaceStateView error={isConflict ? undefined : failure} centered={false} />
      </div>
      <Button variant="default" disabled={isSaving} onClick={props.onCancel}>
        {t('common.cancel')}
      </Button>
    </TestCaseEditorForm>
  );
}
