import { Stack, Text, Tooltip, UnstyledButton } from '@mantine/core';
import { IconX } from '@tabler/icons-react';
import { useRef, useState } from 'react';
import type { Design } from '../../core/data/designs/design-records.ts';
import { designTagIdsSchema } from '../../core/data/designs/design-tag-filter.ts';
import { useUpdateDesign } from '../../core/data/designs/designs.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignTagPicker } from './design-tag-picker.tsx';
import { isDesignConflict } from './is-design-conflict.ts';
import { TagConflictAlert } from './tag-conflict-alert.tsx';
import './design-tag-inline-editor.css';

const block = 'vostrel-design-tag-inline-editor';

type Props = {
  projectId: string;
  design: Design;
  disabledReason?: string;
  /** Reads the design again; fails when that reading fails. */
  onReload: () => Promise<void>;
};

/** The tags of a design, each change of which is stored at once. */
export function DesignTagInlineEditor({ projectId, design, disabledReason, onReload }: Props) {
  const { t } = useTranslation();
  const { mutateAsync: updateDesign } = useUpdateDesign(projectId);
  const [isApplying, setIsApplying] = useState(false);
  const [isCreating, setIsCreating] = useState(false);
  const [hasConflict, setHasConflict] = useState(false);
  const [isReloading, setIsReloading] = useState(false);
  const row = useRef<HTMLDivElement>(null);

  const tagIds = design.tags.map(({ id }) => id);
  const isRefused = Boolean(disabledReason) || hasConflict;
  const isBusy = isApplying || isReloading;

  async function apply(next: readonly string[]): Promise<void> {
    const { data: sorted } = designTagIdsSchema.safeParse(next);
    if (isRefused || isBusy || !sorted) return;
    if (sorted.length === tagIds.length && tagIds.every((id) => sorted.includes(id))) return;
    setIsApplying(true);
    try {
      const payload = { tagIds: sorted, expectedUpdatedAt: design.updatedAt };
      await updateDesign({ id: design.id, payload, suppressNotification: true });
    } catch (error) {
      // The update has shown its failure and taken the change back.
      if (isDesignConflict(error)) setHasConflict(true);
    } finally {
      setIsApplying(false);
    }
  }

  async function reload(): Promise<void> {
    setIsReloading(true);
    if (await awaitSuccess(onReload())) setHasConflict(false);
    setIsReloading(false);
  }

  const isBlocked = isRefused || isBusy || isCreating;
  return (
    <Stack gap="sm">
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is no row of chips. */}
      <div
        ref={row}
        className={block}
        role="group"
        aria-label={t('workspace.tags.label')}
        aria-busy={isApplying || isCreating}
        tabIndex={-1}
      >
        {design.tags.length === 0 && (
          <Text size="sm" c="dimmed">
            {t('designs.detail.noTags')}
          </Text>
        )}
        {design.tags.map(({ id, name }) => (
          <Tooltip
            key={id}
            label={disabledReason ?? t('workspace.tags.removeTag', { name })}
            events={{ hover: true, focus: true, touch: false }}
            multiline
            maw={320}
          >
            <UnstyledButton
              className={`${block}__chip`}
              aria-label={t('workspace.tags.removeTag', { name })}
              aria-disabled={isBlocked}
              onClick={() => {
                if (isBlocked) return;
                // The focus must not land on the next chip, which a second Enter would remove too.
                row.current?.focus();
                void apply(tagIds.filter((tagId) => tagId !== id));
              }}
            >
              <span>{name}</span>
              <IconX size={12} aria-hidden />
            </UnstyledButton>
          </Tooltip>
        ))}
        <DesignTagPicker
          presentation="popover"
          projectId={projectId}
          value={tagIds}
          onChange={(next) => void apply(next)}
          onPendingChange={setIsCreating}
          disabled={isRefused || isBusy}
          disabledReason={disabledReason}
        />
      </div>
      {hasConflict && (
        <TagConflictAlert isReloading={isReloading} onReload={() => void reload()}>
          {t('workspace.tags.inlineConflict')}
        </TagConflictAlert>
      )}
    </Stack>
  );
}
