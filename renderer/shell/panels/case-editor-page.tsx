/*
 * Puts the test case editor on a page of its own, for a new case as well as an existing one. The
 * header's back button and the editor's cancel both use `requestCloseForm`, while the editor also
 * gets `closeForm` to close without that step. The editor reports when it is saving, and
 * `state.isSaving` disables the back button.
 */
import { Paper } from '@mantine/core';
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { DetailHeader } from '../../core/controls/pages/detail-header.tsx';
import { DetailPage } from '../../core/controls/pages/detail-page.tsx';
import type { Project } from '../../core/data/projects/project-records.ts';
import type { TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useShell } from '../place/use-shell.ts';

const DesktopTestCaseEditor = lazyScreen(
  async () => (await import('../../testcases/editor/desktop-test-case-editor.tsx')).DesktopTestCaseEditor,
);

const block = 'vostrel-desktop-case-editor';

type Props = {
  project: Project;
  /** Absent for a new one, which starts in the section that the list shows. */
  testCase?: TestCaseDetail;
};

export function CaseEditorPage({ project, testCase }: Props) {
  const { t } = useTranslation();
  const { state, moves, access, closeForm, requestCloseForm } = useShell();
  // `all` is the list's word for no particular section and not an id, so the editor gets null for
  // it. A real id such as `s1` is passed on unchanged.
  const { sectionId } = state.view;
  return (
    <DetailPage className={`${block}__page`}>
      <DetailHeader
        classNames={{ back: `${block}__back`, title: `${block}__title` }}
        title={t(testCase ? 'desktopWorkspace.editCase' : 'desktopWorkspace.newCase')}
        backDisabled={state.isSaving}
        onBack={requestCloseForm}
      />
      <Paper className={`${block}__form`} withBorder p="lg" radius="md">
        <DesktopTestCaseEditor
          projectId={project.id}
          testCase={testCase}
          initialSectionId={sectionId === 'all' ? null : sectionId}
          disabled={!access.canWrite}
          close={closeForm}
          onCancel={requestCloseForm}
          onSavingChange={(isSaving) => moves.report({ isSaving })}
        />
      </Paper>
    </DetailPage>
  );
}
