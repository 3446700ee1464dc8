import { Button } from '@mantine/core';
import { useEffect } from 'react';
import { announce } from '../../core/controls/news/announce.ts';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import type { TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { hasComingPictures } from '../../core/rich-text/coming-pictures.ts';
import { lastTestCase } from '../last-test-case.ts';
import { TestCaseConflicts } from './test-case-conflicts.tsx';
import { TestCaseEditorForm } from './test-case-editor-form.tsx';
import { useTestCaseEditor } from './use-test-case-editor.ts';

/** Mount it with a key of "new" or the test case's id: it keeps what is typed. */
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
};

export function DesktopTestCaseEditor(props: DesktopTestCaseEditorProps) {
  const { projectId, testCase, initialSectionId = null, disabled = false } = props;
  const { t } = useTranslation();
  const { form, record, opened, failure, save } = useTestCaseEditor({
    projectId,
    testCase,
    initialSectionId,
  });
  const { isSaving } = record;
  useReportedFlag(isSaving, props.onSavingChange);
  useEffect(() => {
    lastTestCase.id = testCase?.id ?? '';
  }, [testCase]);

  return (
    <TestCaseEditorForm
      projectId={projectId}
      form={form}
      isNew={!opened}
      isSaving={isSaving}
      disabled={disabled}
      onSave={async (values) => {
        const storedId = await save(values);
        if (!storedId) return;
        lastTestCase.id = storedId;
        announce(t('testcases.news.saved'));
        // One that was pasted during the save isn't in it.
        if (!hasComingPictures()) props.close();
      }}
    >
      <div className="vostrel-testcase-editor__outcome" aria-live="polite">
        <TestCaseConflicts projectId={projectId} seen={form.formState.defaultValues?.steps} record={record} />
        <WorkspaceStateView error={failure} centered={false} />
      </div>
      <Button variant="default" disabled={isSaving} onClick={props.onCancel}>
        {t('common.cancel')}
      </Button>
    </TestCaseEditorForm>
  );
}
