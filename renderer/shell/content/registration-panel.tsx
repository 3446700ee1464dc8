/*
 * Shows the form for a new project and passes its events to the shell, which receives the dirty
 * and saving flags and the preview that the project header displays. The workspace decides whether
 * this panel is mounted; the panel itself only hides while `isRegistering` is false.
 */
import { Title } from '@mantine/core';
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { UnsavedWorkScope } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useShell } from '../place/use-shell.ts';

/**
 * Made once at module level. Made during a render, it could be a new component type each time, and
 * React would remount the form and lose its input.
 */
const ProjectRegistrationForm = lazyScreen(
  async () =>
    (await import('../../project/registration/project-registration-form.tsx')).ProjectRegistrationForm,
);

/** Stays mounted behind a tool or the settings, so that nothing typed is lost. */
export function RegistrationPanel() {
  const { t } = useTranslation();
  const { isRegistering, list, moves, chooseProject, requestCloseForm } = useShell();
  return (
    <section
      className="vostrel-desktop-project-create"
      aria-labelledby="desktop-project-create-title"
      hidden={!isRegistering}
    >
      <Title
        id="desktop-project-create-title"
        className="vostrel-desktop-project-create__title"
        order={2}
        size="h3"
      >
        {t('desktopWorkspace.newProject')}
      </Title>
      <UnsavedWorkScope onChange={(isFormDirty) => moves.report({ isFormDirty })}>
        <ProjectRegistrationForm
          created={(projectId) => {
            // Not awaited, so choosing the new project doesn't wait for the list.
            void list.refetch();
            chooseProject(projectId);
          }}
          close={() => moves.move({})}
          onCancel={requestCloseForm}
          onSavingChange={(isSaving) => moves.report({ isSaving })}
          onPreviewChange={(registrationPreview) => moves.report({ registrationPreview })}
        />
      </UnsavedWorkScope>
    </section>
  );
}
