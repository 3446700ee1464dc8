import { Alert, Button, Center, Group, Loader, Stack, Text } from '@mantine/core';
import { type FormEvent, useState } from 'react';
import { FailureAlert } from '../../core/controls/states/failure-alert.tsx';
import type { Design } from '../../core/data/designs/design-records.ts';
import { designTagIdsSchema } from '../../core/data/designs/design-tag-filter.ts';
import { useDesign, useUpdateDesign } from '../../core/data/designs/designs.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignTagPicker } from './design-tag-picker.tsx';
import { isDesignConflict } from './is-design-conflict.ts';
import { TagConflictAlert } from './tag-conflict-alert.tsx';

type Props = {
  projectId: string;
  designId: string;
  onClose: () => void;
  /** Told while the dialog has to stay. */
  onBusyChange: (isBusy: boolean) => void;
};

const tagIdsOf = (design: Pick<Design, 'tags'>) => design.tags.map(({ id }) => id);

export function DesignTagsForm({ projectId, designId, onClose, onBusyChange }: Props) {
  const { t } = useTranslation();
  const { data: design, isFetching, isError, refetch } = useDesign(designId, projectId);
  const { mutateAsync: updateDesign } = useUpdateDesign(projectId);
  /** What the choice began with. Later readings must not replace it. */
  const [start, setStart] = useState<{ tagIds: string[]; updatedAt: Design['updatedAt'] }>();
  const [tagIds, setTagIds] = useState<string[]>([]);
  const [isSaving, setIsSaving] = useState(false);
  const [isCreating, setIsCreating] = useState(false);
  const [hasConflict, setHasConflict] = useState(false);
  useReportedFlag(isSaving || isCreating, onBusyChange);

  const begin = (from: string[], updatedAt: Design['updatedAt']) => {
    setStart({ tagIds: from, updatedAt });
    setTagIds(from);
  };
  if (!start && design && !isFetching && !isError) begin(tagIdsOf(design), design.updatedAt);

  const { data: sorted } = designTagIdsSchema.safeParse(tagIds);
  const isChanged = tagIds.length !== start?.tagIds.length || tagIds.some((id) => !start.tagIds.includes(id));
  const canSave = isChanged && !isFetching && !isSaving && !isCreating;

  async function save(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (!start || !sorted || !canSave) return;
    setIsSaving(true);
    try {
      const payload = { tagIds: sorted, expectedUpdatedAt: start.updatedAt };
      const stored = await updateDesign({ id: designId, payload });
      begin(stored?.tags ? tagIdsOf(stored) : sorted, stored?.updatedAt ?? start.updatedAt);
      setHasConflict(false);
      onClose();
    } catch (error) {
      // The update has shown its failure; the choice stays for another try.
      if (isDesignConflict(error)) setHasConflict(true);
    } finally {
      setIsSaving(false);
    }
  }

  async function reload(): Promise<void> {
    const { data: latest, isSuccess } = await refetch();
    if (!latest || !isSuccess) return;
    begin(tagIdsOf(latest), latest.updatedAt);
    setHasConflict(false);
  }

  let content = (
    <Center py="lg">
      <Loader size="sm" aria-label={t('common.loading')} />
    </Center>
  );
  if (start)
    content = (
      <>
        <Alert color="blue">{t('workspace.tags.modal.createNotice')}</Alert>
        <DesignTagPicker
          projectId={projectId}
          value={tagIds}
          onChange={setTagIds}
          onPendingChange={setIsCreating}
          description={t('workspace.tags.modal.inputHelp')}
          disabled={isSaving}
          error={sorted ? undefined : t('workspace.tags.limit')}
        />
        {hasConflict && (
          <TagConflictAlert isReloading={isFetching} onReload={() => void reload()}>
            {t('workspace.tags.modal.conflict')}
          </TagConflictAlert>
        )}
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
        <Text fw={600} lineClamp={2}>
          {design?.title ?? t('common.loading')}
        </Text>
        {content}
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isSaving || isCreating} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={isSaving} disabled={!start || !sorted || !canSave}>
            {t('common.save')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
