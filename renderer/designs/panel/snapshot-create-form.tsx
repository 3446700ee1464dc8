/*
 * Asks for the title of a new snapshot and hands it to `onSave`. The schema checks and trims the
 * title before the submit handler sees it, and the promise of `onSave` keeps the form submitting
 * until it settles. Meanwhile the field is read-only and cancel is disabled, so the title can't
 * change under a running save. Whether there is anything to save is decided by the caller, which
 * sends that in as two flags.
 */
import { Button, Group, Loader, Stack, Text, TextInput } from '@mantine/core';
import { z } from 'zod';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useLeaveForms } from '../../core/forms/unsaved-work.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { typedTitle } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

/**
 * Used by the schema and by the input. The input counts spaces at the ends too, while the schema
 * counts after trimming.
 */
const maxTitleLength = 200;
/**
 * One message key for both a title that is empty and one that is too long.
 */
const invalidTitle = 'snapshots.create.nameRequired';
/**
 * Trimming comes before the length checks, so a title of three spaces becomes empty and is
 * refused, and ` Review ` is saved as `Review`.
 */
const snapshotTitleSchema = z.object({
  title: z.string().trim().min(1, invalidTitle).max(maxTitleLength, invalidTitle),
});
const noTitle = { title: '' };

type Props = {
  projectId: string;
  /**
   * While false, a loader with a text stands above the field; the title can be typed already.
   */
  isScopeKnown: boolean;
  /** There is something that can be saved. */
  isScopeReady: boolean;
  /** A failure has been told by the time that it rejects. */
  onSave: (title: string) => Promise<void>;
  onCancel: () => void;
};

export function SnapshotCreateForm({ projectId, isScopeKnown, isScopeReady, onSave, onCancel }: Props) {
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  // The name contains the project id, so a title begun in one project isn't taken for that of
  // another.
  const { form, messageOf } = useKeptForm({
    name: `snapshot:${projectId}`,
    resolver: schemaResolver(snapshotTitleSchema),
    initial: noTitle,
  });
  const { register, handleSubmit, formState } = form;
  const { errors, isSubmitting } = formState;

  return (
    <form noValidate onSubmit={handleSubmit(({ title }) => awaitSuccess(onSave(title)))}>
      <Stack>
        {!isScopeKnown && (
          <Group gap="xs">
            <Loader size="xs" aria-hidden />
            <Text size="sm">{t('snapshots.create.scopeLoading')}</Text>
          </Group>
        )}
        <TextInput
          {...register('title', typedTitle)}
          data-autofocus
          required
          readOnly={isSubmitting}
          maxLength={maxTitleLength}
          label={t('snapshots.create.name')}
          placeholder={t('snapshots.create.namePlaceholder')}
          description={
            <>
              {t('snapshots.create.immutableNotice')}
              <br />
              {t('snapshots.create.viewportNotice')}
            </>
          }
          inputWrapperOrder={['label', 'input', 'description', 'error']}
          error={messageOf(errors.title)}
        />
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isSubmitting} onClick={() => leaveForm(onCancel)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton color="violet" disabled={!isScopeReady} loading={isSubmitting}>
            {t('snapshots.create.submit')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
