/*
 * Loads a design and lets the user choose its tags as a draft that is stored with one save. The
 * draft keeps the design it was made on, so that changes arriving meanwhile can be merged into
 * what is shown. On saving, a name still standing in the picker's field is chosen first, then the
 * draft is sent, and the dialog closes only after success. Saving and creating a tag both block
 * the buttons and are reported to the dialog.
 */
import { Alert, Button, Center, FocusTrap, Group, Loader, Stack, Text } from '@mantine/core';
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { FailureAlert } from '../../core/controls/states/failure-alert.tsx';
import { type Design, tagIdsOf } from '../../core/data/designs/design-records.ts';
import { designTagIdsSchema } from '../../core/data/designs/design-tag-filter.ts';
import { useDesign, useUpdateDesign } from '../../core/data/designs/designs.ts';
import { mergeEntries } from '../../core/data/writes/rebase-change.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useLeaveForms, useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignTagPicker } from './design-tag-picker.tsx';
import type { TypedTag } from './design-tag-picker-props.ts';

type Props = {
  projectId: string;
  designId: string;
  onClose: () => void;
  /** Told while the dialog has to stay. */
  onBusyChange: (isBusy: boolean) => void;
};

/** What the user has chosen, and the design as it was then. */
type Choice = { seen: Design; tagIds: string[] };

export function DesignTagsForm({ projectId, designId, onClose, onBusyChange }: Props) {
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const { data: design, isFetching, isError, refetch } = useDesign(designId, projectId);
  const { mutateAsync: updateDesign, isPending: isSaving } = useUpdateDesign(projectId);
  // Undefined until the user changes something; until then the stored tags are shown.
  const [choice, setChoice] = useState<Choice>();
  const [isCreating, setIsCreating] = useState(false);
  const typedTag = useRef<TypedTag>(null);
  useReportedFlag(isSaving || isCreating, onBusyChange);

  const stored = design ? tagIdsOf(design) : [];
  // What colleagues add or remove meanwhile shows beside the user's own choice.
  const tagIds = choice
    ? mergeEntries({ seen: tagIdsOf(choice.seen), mine: choice.tagIds, theirs: stored })
    : stored;
  // The merged list is checked, not just the user's own choice, so tags added elsewhere can also
  // push it over what the schema allows.
  const isValid = designTagIdsSchema.safeParse(tagIds).success;
  // Compares the two as sets: b, a against the stored a, b is unchanged, while a, c has the same
  // length but contains c, which isn't stored.
  const isChanged = tagIds.length !== stored.length || tagIds.some((id) => !stored.includes(id));
  // During a save the draft doesn't count as unsaved; if the save fails, it does again.
  useUnsavedWork(isChanged && !isSaving);

  const start = useRef<HTMLSpanElement>(null);
  const isRead = design !== undefined;
  useEffect(() => {
    // The field exists only once the design has been read. The focus moves there only if it still
    // rests on the placeholder, so a user who has gone elsewhere isn't pulled away.
    if (isRead && document.activeElement === start.current) typedTag.current?.focus();
  }, [isRead]);

  // Choosing the typed name in save can change the choice, but the running save still sees the
  // state of its own render. The ref gives it the newest choice.
  const latest = useRef(choice);
  const choose = (next: string[]) => {
    if (!design) return;
    // The next list starts from the merged tags on screen, so it belongs with the design of this
    // render. Paired with an older one, tags added by others would look like the user's own.
    latest.current = { seen: design, tagIds: next };
    setChoice(latest.current);
  };

  async function save(event: FormEvent): Promise<void> {
    event.preventDefault();
    // The typed name comes last because choosing it may create a tag, which mustn't happen when
    // nothing can be saved. A false answer, or a picker that isn't there, ends the save.
    if (!isChanged || isSaving || isCreating || !(await typedTag.current?.choose())) return;
    if (!latest.current) return;
    // Sends the user's choice with the design it was made on, not the merged list on screen.
    const { seen, tagIds: next } = latest.current;
    // The choice stays for another try.
    if (await awaitSuccess(updateDesign({ seen, change: { tagIds: next } }))) onClose();
  }

  let content = (
    <Center py="lg">
      <Loader size="sm" aria-label={t('common.loading')} />
    </Center>
  );
  // A design that has been read wins over an error, so a later failed fetch doesn't replace the
  // picker and its draft with the alert.
  if (design)
    content = (
      <>
        <Alert color="blue">{t('workspace.tags.modal.createNotice')}</Alert>
        <DesignTagPicker
          typedTag={typedTag}
          projectId={projectId}
          value={tagIds}
          onChange={choose}
          onPendingChange={setIsCreating}
          description={t('workspace.tags.modal.inputHelp')}
          disabled={isSaving}
          error={isValid ? undefined : t('workspace.tags.limit')}
        />
      </>
    );
  else if (isError)
    content = (
      <FailureAlert
        title={t('common.error')}
        action={t('common.retry')}
        isBusy={isFetching}
        onAction={() => void refetch()}
      >
        {t('workspace.tags.loadError')}
      </FailureAlert>
    );

  return (
    <form noValidate onSubmit={save}>
      <Stack>
        {/* Has the focus until the field is there: on the close button a blank would end the dialog. */}
        <FocusTrap.InitialFocus ref={start} />
        <Text fw={600} lineClamp={2}>
          {design?.title ?? t('common.loading')}
        </Text>
        {content}
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isSaving || isCreating} onClick={() => leaveForm(onClose)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={isSaving} disabled={!isValid || !isChanged || isCreating}>
            {t('common.save')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
