/*
 * Shows one draft as a form: a checkbox, a title, a delete button and, where the draft has them, a
 * description and its steps. No text is kept here; each edit goes up with the draft's id, and for
 * a step its own id too, and comes back as a new draft prop. Step titles can be edited, while step
 * details are shown as plain text and the screen as a preview.
 */
import { ActionIcon, Badge, Checkbox, Paper, Text, Textarea, TextInput } from '@mantine/core';
import { IconTrash } from '@tabler/icons-react';
import { memo } from 'react';
import type { AiTestCaseDraft } from '../../core/data/ai-cases/ai-draft-records.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignPreview } from './design-preview.tsx';
import { draftStepText } from './draft-step-text.ts';
import { generationFieldClasses, generationPart } from './generation-classes.ts';
import type { DraftReview } from './use-draft-review.ts';

/**
 * memo compares props by identity, so these functions, onDelete and the designs map must stay the
 * same between renders; a new one redraws the card even if its draft is unchanged.
 */
type Props = Pick<DraftReview, 'change' | 'changeStep' | 'toggle'> & {
  draft: AiTestCaseDraft;
  /** Its place in the list, from 1. */
  number: number;
  /**
   * Also decides whether a blank title is an error: a title of spaces is reported on a selected
   * draft and left alone on another.
   */
  isSelected: boolean;
  /**
   * Keyed by design id, which a step holds as sceneId.
   */
  designs: ReadonlyMap<string, Design>;
  disabled: boolean;
  onDelete: (id: string) => void;
};

/** One draft to be read, mended and chosen. Typing in one must not redraw thirty. */
export const DraftCard = memo(function DraftCard(props: Props) {
  const { draft, number, isSelected, designs, disabled, change, changeStep, toggle, onDelete } = props;
  const { t } = useTranslation();
  const { id, title, description, steps } = draft;
  // An empty description still counts, so the field does not vanish when its last letter is
  // deleted. With no description and two steps, an empty field and the count 2 appear; with
  // neither, just the title row.
  const isDetailed = typeof description === 'string' || steps.length > 0;
  return (
    <Paper component="li" withBorder p="md" radius="md" className={generationPart('draft')}>
      <div className={generationPart('draft-head')}>
        <Checkbox
          aria-label={t('testcases.ai.selectDraft', { number })}
          checked={isSelected}
          disabled={disabled}
          onChange={() => toggle(id)}
        />
        <TextInput
          classNames={generationFieldClasses}
          label={t('testcases.ai.draftTitle', { number })}
          value={title}
          maxLength={500}
          disabled={disabled}
          error={isSelected && title.trim() === '' && t('validation.titleRequired')}
          onChange={(event) => change(id, { title: event.currentTarget.value })}
        />
        <ActionIcon
          color="red"
          variant="subtle"
          disabled={disabled}
          aria-label={t('testcases.ai.deleteDraft', { number })}
          onClick={() => onDelete(id)}
        >
          <IconTrash size={17} aria-hidden />
        </ActionIcon>
      </div>
      {isDetailed && (
        <>
          <Textarea
            classNames={generationFieldClasses}
            label={t('common.description')}
            value={description ?? ''}
            autosize
            minRows={2}
            maxRows={6}
            maxLength={10_000}
            disabled={disabled}
            onChange={(event) => change(id, { description: event.currentTarget.value })}
          />
          <Text component="h4" size="sm" fw={600} m={0}>
            {t('testcases.ai.steps', { count: steps.length })}
          </Text>
        </>
      )}
      {steps.length > 0 && (
        <ol className={generationPart('steps')}>
          {steps.map((step, index) => {
            // A scene that is not in the map leaves the step without a preview.
            const design = designs.get(step.sceneId ?? '');
            // Two paragraphs holding One and Two become two lines of plain text; markup without
            // text gives an empty string, which hides the block.
            const details = draftStepText(step.descriptionHTML);
            return (
              <li key={step.id} className={generationPart('step')}>
                <Badge circle variant="light" aria-hidden>
                  {index + 1}
                </Badge>
                <TextInput
                  classNames={generationFieldClasses}
                  label={t('testcases.steps.name')}
                  value={step.title ?? ''}
                  maxLength={500}
                  disabled={disabled}
                  onChange={(event) => changeStep(id, step.id, event.currentTarget.value)}
                />
                {design && <DesignPreview design={design} />}
                {details && (
                  <div className={generationPart('details')}>
                    <Text size="xs" c="dimmed">
                      {t('testcases.steps.details')}
                    </Text>
                    <Text size="sm">{details}</Text>
                  </div>
                )}
              </li>
            );
          })}
        </ol>
      )}
    </Paper>
  );
});
