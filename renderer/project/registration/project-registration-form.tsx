import { Button, Textarea, TextInput } from '@mantine/core';
import { useEffect, useEffectEvent } from 'react';
import { useObjectUrl } from '../../core/controls/images/use-object-url.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { workspaceFieldClasses } from '../../core/forms/workspace-field-classes.ts';
import { typedTitle } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { RegistrationPreview } from '../identity/registration-preview.ts';
import { descriptionMaxLength, titleMaxLength } from '../project-form.ts';
import './registration.css';
import { RegistrationFailure } from './registration-failure.tsx';
import { RegistrationLogo } from './registration-logo.tsx';
import { RegistrationTargets } from './registration-targets.tsx';
import { useProjectRegistration } from './use-project-registration.ts';

type Props = {
  /** Called once the project is registered. */
  close: () => void;
  created: (projectId: string) => void;
  onCancel: () => void;
  onSavingChange: (saving: boolean) => void;
  /** Called with null when the form is closed. */
  onPreviewChange: (preview: RegistrationPreview | null) => void;
};

export function ProjectRegistrationForm(props: Props) {
  const { t } = useTranslation();
  const { form, messageOf, submit, project, failure, isSaving } = useProjectRegistration((projectId) => {
    props.created(projectId);
    props.close();
  });
  const { errors } = form.formState;
  const [title, logo] = form.watch(['title', 'logo']);
  const logoUrl = useObjectUrl(errors.logo ? null : logo);
  useReportedFlag(isSaving, props.onSavingChange);
  usePreview(title, logoUrl, props.onPreviewChange);
  useEffect(() => form.setFocus('title'), [form.setFocus]);

  const isCreated = project !== undefined;
  const retryLabel = failure ? 'common.retry' : 'desktopWorkspace.newProject';
  return (
    <form
      id="desktop-project-form"
      className="vostrel-desktop-workspace__project-form"
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        if (!isSaving) void submit(event);
      }}
    >
      <div className="vostrel-desktop-workspace__project-fields">
        <TextInput
          {...form.register('title', typedTitle)}
          classNames={workspaceFieldClasses('project-name')}
          label={t('desktopWorkspace.projectName')}
          placeholder={t('desktopWorkspace.projectNamePlaceholder')}
          required
          maxLength={titleMaxLength}
          error={messageOf(errors.title)}
          disabled={isSaving}
          readOnly={isCreated}
        />
        <Textarea
          {...form.register('description')}
          classNames={workspaceFieldClasses('project-description')}
          label={t('common.description')}
          autosize
          minRows={3}
          maxLength={descriptionMaxLength}
          error={messageOf(errors.description)}
          disabled={isSaving}
          readOnly={isCreated}
        />
        <RegistrationLogo
          file={logo}
          previewUrl={logoUrl}
          isInvalid={errors.logo !== undefined}
          disabled={isSaving}
          onChange={(file) => form.setValue('logo', file, { shouldDirty: true, shouldValidate: true })}
        />
        <RegistrationTargets form={form} disabled={isSaving} isCreated={isCreated} />
      </div>
      <div className="vostrel-desktop-project-registration__outcome">
        <RegistrationFailure failure={failure} isCreated={isCreated} />
      </div>
      <div className="vostrel-desktop-workspace__project-form-actions">
        <Button
          className="vostrel-desktop-workspace__project-cancel"
          variant="default"
          disabled={isSaving}
          onClick={props.onCancel}
        >
          {t('common.cancel')}
        </Button>
        <SubmitButton className="vostrel-desktop-workspace__project-save" loading={isSaving}>
          {t(isCreated ? 'desktopWorkspace.finishRegistration' : retryLabel)}
        </SubmitButton>
      </div>
    </form>
  );
}

function usePreview(
  title: string,
  logoUrl: string | undefined,
  show: (preview: RegistrationPreview | null) => void,
): void {
  const showNow = useEffectEvent(show);
  useEffect(() => showNow({ title, logoUrl }), [title, logoUrl]);
  useEffect(() => () => showNow(null), []);
}
