/*
 * Shows the designs chosen for a generation as cards that can be enlarged or removed, and opens a
 * picker to change the choice. The parent owns the confirmed ids; ticks made in the picker are
 * held here and reach the parent only through confirm. Closing the picker drops them. A removal
 * skips the picker and is reported to the parent at once.
 */
import { ActionIcon, Button, Text } from '@mantine/core';
import { IconPhotoPlus, IconX, IconZoomIn } from '@tabler/icons-react';
import { useId, useRef, useState } from 'react';
import type { DesignConnection } from '../../core/data/designs/design-connection-records.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignPickerModal } from '../design-picker/design-picker-modal.tsx';
import { DesignThumbnail } from '../design-picker/design-thumbnail.tsx';
import { DesignImageModal } from './design-image-modal.tsx';

type Props = {
  projectId: string;
  /** Those that may be chosen. */
  designs: readonly Design[];
  connections: readonly DesignConnection[];
  /**
   * The confirmed ids. They may include some that are missing from designs; those get no card and
   * are not counted.
   */
  value: readonly string[];
  onChange: (ids: string[]) => void;
  disabled: boolean;
  error?: string;
};

/**
 * Prefix of the class names in this component.
 */
const block = 'vostrel-testcase-ai-design-field';

export function SelectedDesignsField(props: Props) {
  const { projectId, designs, connections, value, onChange, disabled, error } = props;
  const { t } = useTranslation();
  const labelId = useId();
  const openButton = useRef<HTMLButtonElement>(null);
  /** What is ticked in the picker, until it is confirmed. */
  const [choice, setChoice] = useState<string[]>();
  // The design in the image dialog; undefined means that none is shown.
  const [enlarged, setEnlarged] = useState<Design>();
  // Filtering designs rather than mapping over value gives the cards the order of designs and
  // passes over unknown ids. With designs A, B, C and a value of C, X, A the cards are A and C,
  // and the head counts 2 of 3.
  const chosen = designs.filter(({ id }) => value.includes(id));

  // Hands the ticked ids to the parent without those that are no longer among the designs, since
  // the list may change while the picker is open. Clearing the choice then closes the picker.
  function confirm(): void {
    onChange((choice ?? []).filter((id) => designs.some((design) => design.id === id)));
    setChoice(undefined);
  }

  // The picker is open exactly while choice is defined, so an empty array means open with nothing
  // ticked. The button starts it with a copy of value, which leaves the parent's array untouched
  // by whatever is ticked. While the field is disabled, choosing and removing are locked but the
  // previews still open.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a disabled fieldset would disable the previews, too.
    <div className={block} role="group" aria-labelledby={labelId}>
      <div className={`${block}__head`}>
        <Text id={labelId} size="sm" fw={600}>
          {t('testcases.ai.context.designTitle')}
        </Text>
        <Text size="xs" c="dimmed">
          {t('testcases.ai.context.selectedDesigns', { selected: chosen.length, total: designs.length })}
        </Text>
        <Button
          ref={openButton}
          size="xs"
          variant="default"
          ml="auto"
          leftSection={<IconPhotoPlus size={15} aria-hidden />}
          disabled={disabled || designs.length === 0}
          onClick={() => setChoice([...value])}
        >
          {t('testcases.ai.designField.choose')}
        </Button>
      </div>
      <Text size="xs" c="dimmed">
        {t('testcases.ai.designField.help')}
      </Text>
      {chosen.length === 0 ? (
        <Text size="sm" c="dimmed" className={`${block}__empty`}>
          {t(designs.length > 0 ? 'testcases.ai.designField.empty' : 'testcases.ai.context.noDesigns')}
        </Text>
      ) : (
        <ul className={`${block}__list`}>
          {chosen.map((design) => (
            <li key={design.id} className={`${block}__design`}>
              <button
                type="button"
                className={`${block}__preview`}
                aria-label={t('testcases.ai.designField.preview', { title: design.title })}
                onClick={() => setEnlarged(design)}
              >
                <DesignThumbnail imageUrl={design.imageUrl} />
                <span className={`${block}__caption`} title={design.title}>
                  <IconZoomIn size={14} aria-hidden />
                  <span>{design.title}</span>
                </span>
              </button>
              <ActionIcon
                className={`${block}__remove`}
                size={22}
                variant="default"
                disabled={disabled}
                aria-label={t('testcases.ai.designField.remove', { title: design.title })}
                onClick={() => {
                  // The focus would be lost with the card.
                  openButton.current?.focus();
                  // Takes out this one id and passes the others on in their existing order.
                  onChange(value.filter((id) => id !== design.id));
                }}
              >
                <IconX size={13} aria-hidden />
              </ActionIcon>
            </li>
          ))}
        </ul>
      )}
      {error && (
        <Text size="xs" c="red" role="alert">
          {error}
        </Text>
      )}
      <DesignPickerModal
        opened={choice !== undefined}
        projectId={projectId}
        snapshot={{ designs, connections }}
        selectedIds={choice ?? []}
        onChange={setChoice}
        onConfirm={confirm}
        onClose={() => setChoice(undefined)}
        title={t('testcases.ai.context.designTitle')}
        description={t('testcases.ai.context.canvasHelp')}
        confirmLabel={t('testcases.ai.designField.confirm')}
      />
      <DesignImageModal design={enlarged} onClose={() => setEnlarged(undefined)} />
    </div>
  );
}
