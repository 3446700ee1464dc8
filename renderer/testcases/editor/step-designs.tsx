/*
 * Shows the designs that one step of the test case form refers to, and lets the user remove them
 * or start a choice of others. The ids live in the form under the step's index. To choose, the
 * component hands its parent the current ids together with the function that writes this field, so
 * that the picker needn't know which step it serves. Titles and pictures come from the map of
 * designs, which can lack some of the ids.
 */
import { ActionIcon, Badge, Button, Text } from '@mantine/core';
import { IconPhotoPlus, IconX } from '@tabler/icons-react';
import { useRef } from 'react';
import { type Control, useController } from 'react-hook-form';
import type { Design } from '../../core/data/designs/design-records.ts';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignThumbnail } from '../design-picker/design-thumbnail.tsx';

/** Ids that are being chosen, and where they go when that is confirmed. */
export type DesignChoice = { ids: string[]; write: (ids: string[]) => void };

type Props = {
  index: number;
  control: Control<TestCaseFormValues>;
  designs: ReadonlyMap<string, Design>;
  /**
   * Only hands the choice over; the form changes when the receiver calls `write`.
   */
  onChoose: (choice: DesignChoice) => void;
};

/** The screens that a step checks. Those that the project's graph doesn't know are kept and counted. */
export function StepDesigns({ index, control, designs, onChoose }: Props) {
  const { t } = useTranslation();
  const { field } = useController({ control, name: `steps.${index}.designIds` });
  const openButton = useRef<HTMLButtonElement>(null);
  const ids = field.value;
  // An id without a record becomes an empty array, which `flatMap` drops. Of the ids a, b and c
  // with only a and c in the map, two cards appear while the badge counts three.
  const known = ids.flatMap((id) => designs.get(id) ?? []);
  return (
    <div className="vostrel-testcase-editor__designs">
      <Text size="sm" fw={600}>
        {t('testcases.steps.design')}
      </Text>
      <Badge variant="light" color={ids.length > 0 ? undefined : 'gray'}>
        {t('testcases.steps.designPicker.selectedCount', { count: ids.length })}
      </Badge>
      <Button
        ref={openButton}
        size="xs"
        variant="default"
        leftSection={<IconPhotoPlus size={15} aria-hidden />}
        onClick={() => onChoose({ ids, write: field.onChange })}
      >
        {t('testcases.steps.designPicker.open')}
      </Button>
      {known.length > 0 && (
        <ul
          className="vostrel-testcase-editor__design-list"
          aria-label={t('testcases.steps.designPicker.selectedDesigns')}
        >
          {known.map(({ id, title, imageUrl }) => (
            <li key={id} className="vostrel-testcase-editor__design">
              <DesignThumbnail imageUrl={imageUrl} />
              <span title={title}>{title}</span>
              <ActionIcon
                size={22}
                variant="default"
                aria-label={t('testcases.steps.designPicker.removeDesign', { title })}
                onClick={() => {
                  // The focus would be lost with the card.
                  openButton.current?.focus();
                  // Filters all ids and not just the known ones, so that those without a card stay
                  // in the form when another is removed.
                  field.onChange(ids.filter((other) => other !== id));
                }}
              >
                <IconX size={13} aria-hidden />
              </ActionIcon>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
