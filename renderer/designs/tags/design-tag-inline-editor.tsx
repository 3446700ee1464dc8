/*
 * Shows a design's tags as chips that can be removed, followed by a popover for choosing more.
 * Both ways of changing them end in apply, which takes the complete next list of ids, drops
 * refused or empty changes and sends the rest together with the design they were based on. There
 * is no draft in between: the chips follow the design in the props.
 */
import { Text, Tooltip, UnstyledButton } from '@mantine/core';
import { IconX } from '@tabler/icons-react';
import { useRef } from 'react';
import { announce } from '../../core/controls/news/announce.ts';
import { type Design, tagIdsOf } from '../../core/data/designs/design-records.ts';
import { designTagIdsSchema } from '../../core/data/designs/design-tag-filter.ts';
import { useChangeDesignInPlace } from '../../core/data/designs/designs.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignTagPicker } from './design-tag-picker.tsx';
import './design-tag-inline-editor.css';

const block = 'vostrel-design-tag-inline-editor';

type Props = { projectId: string; design: Design; disabledReason?: string | undefined };

/** The tags of a design, each change of which is stored at once. */
export function DesignTagInlineEditor({ projectId, design, disabledReason }: Props) {
  const { t } = useTranslation();
  const { mutate: updateDesign, isPending } = useChangeDesignInPlace(projectId);
  // Takes the focus when a chip is removed; its tabIndex of -1 allows that from code and keeps it
  // out of the tab order.
  const row = useRef<HTMLDivElement>(null);
  const tagIds = tagIdsOf(design);
  // Any reason blocks changes, even an empty text; only undefined leaves the tags editable.
  const isRefused = disabledReason !== undefined;

  function apply(next: readonly string[]): void {
    // From here on the schema's result is used rather than the list passed in. A list the schema
    // rejects yields no data, and nothing is sent.
    const { data: sorted } = designTagIdsSchema.safeParse(next);
    if (isRefused || !sorted) return;
    // Order doesn't matter: with a and b stored, a list of b and a is no change and causes no
    // request.
    if (sorted.length === tagIds.length && tagIds.every((id) => sorted.includes(id))) return;
    // Going from 2 tags to 3 is announced as applied, from 3 to 2 as removed, and only once the
    // change has succeeded.
    const news = sorted.length > tagIds.length ? 'workspace.tags.applied' : 'workspace.tags.removed';
    updateDesign(
      { seen: design, change: { tagIds: sorted }, suppressNotification: true },
      { onSuccess: () => announce(t(news)) },
    );
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is no row of chips.
    <div
      ref={row}
      className={block}
      role="group"
      aria-label={t('workspace.tags.label')}
      aria-busy={isPending}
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
            aria-disabled={isRefused}
            onClick={() => {
              // The button is merely marked with aria-disabled, so that it can still take the
              // focus and show the reason in its tooltip. Clicks therefore arrive and have to be
              // stopped here.
              if (isRefused) return;
              // The focus must not land on the next chip, which a second Enter would remove too.
              row.current?.focus();
              apply(tagIds.filter((tagId) => tagId !== id));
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
        onChange={apply}
        disabled={isRefused}
        disabledReason={disabledReason}
      />
    </div>
  );
}
