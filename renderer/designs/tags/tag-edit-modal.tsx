/*
 * Renames a tag in a dialog that is open as long as a tag is passed in. The outer component owns
 * the update mutation, so that the dialog and the form inside it share one pending state. On
 * submit the form first settles what needs no request, an unchanged name or one that is taken, and
 * then saves through the kept form's record, which also feeds the display of conflicts. It closes
 * only when the name is stored or was the same anyway.
 */
import { Button, Group, Stack, TextInput } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { type Tag, tagNameFormSchema, useTagMutations } from '../../core/data/designs/tags.ts';
import { FieldConflicts } from '../../core/forms/field-conflicts.tsx';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useLeaveForms } from '../../core/forms/unsaved-work.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { isSameTag } from './chosen-names.ts';

type Props = {
  /** Open while there is one. */
  tag: Tag | null;
  projectId: string;
  /**
   * Serves two purposes: it gives the current name of the edited tag and the names that are
   * already taken.
   */
  existingTags: readonly Tag[];
  onClose: () => void;
};

/** Gives a tag another name on every design that carries it. */
export function TagEditModal({ tag, projectId, ...form }: Props) {
  const { t } = useTranslation();
  const { update } = useTagMutations(projectId);
  return (
    <FormDialog
      opened={tag !== null}
      onClose={form.onClose}
      isBusy={update.isPending}
      title={t('workspace.tags.edit')}
      centered
      zIndex={1000}
      data-design-selection-preserve
    >
      {tag && <TagNameForm {...form} key={tag.id} tag={tag} update={update} />}
    </FormDialog>
  );
}

type FormProps = Omit<Props, 'tag' | 'projectId'> & {
  tag: Tag;
  update: ReturnType<typeof useTagMutations>['update'];
};

/**
 * Mounted only while there is a tag and keyed by its id, so another tag gets a fresh form instead
 * of the previous one's input.
 */
function TagNameForm({ tag, update, existingTags, onClose }: FormProps) {
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  // The list may hold a newer name than the tag the dialog was opened with; that tag serves only
  // when its id isn't in the list.
  const latest = existingTags.find(({ id }) => id === tag.id) ?? tag;
  const { form, record } = useKeptForm({
    name: `tag:${tag.id}`,
    resolver: schemaResolver(tagNameFormSchema),
    stored: { name: latest.name },
    // After a successful update the typed name no longer counts as unsaved, so closing has nothing
    // to hold back.
    isUnsaved: () => !update.isSuccess,
  });
  const { name: nameError } = form.formState.errors;

  const save = form.handleSubmit(async (values) => {
    const { name } = values;
    // Submitting with Enter can come while a request is still running; a second one isn't started.
    if (update.isPending) return;
    // Names are compared by their normalized key, so a spelling with the same key as the current
    // name closes the dialog without a request.
    if (isSameTag(name, latest.name)) return onClose();
    // The tag itself is left out of the comparison. The type 'taken' selects the message about a
    // name conflict; other errors show the one for an invalid name.
    if (existingTags.some((other) => other.id !== tag.id && isSameTag(other.name, name)))
      return form.setError('name', { type: 'taken' });
    // The values in seen replace those of the latest tag, so the request states what the change
    // was based on. The name from the reply is handed back to the record, as the stored one may
    // differ from what was typed.
    const isStored = await record.save(values, async (change, seen) => {
      const reply = await update.mutateAsync({ seen: { ...latest, ...seen }, change });
      return { name: reply.tag.name };
    });
    // Without a stored name the dialog stays open, with the input and any conflict still in view.
    if (!isStored) return;
    const [title, message] = [t('workspace.tags.successTitle'), t('workspace.tags.applied')];
    notifications.show({ color: 'green', title, message });
    onClose();
  });

  return (
    <form id="edit-tag-form" onSubmit={save}>
      <Stack>
        <TextInput
          {...form.register('name')}
          data-autofocus
          label={t('workspace.tags.label')}
          placeholder={t('workspace.tags.selectOrCreate')}
          maxLength={40}
          error={
            nameError &&
            t(nameError.type === 'taken' ? 'api.error.tag.nameConflict' : 'workspace.tags.invalid')
          }
        />
        <FieldConflicts record={record} labelOf={() => t('workspace.tags.label')} />
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={update.isPending} onClick={() => leaveForm(onClose)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={update.isPending}>{t('common.save')}</SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
