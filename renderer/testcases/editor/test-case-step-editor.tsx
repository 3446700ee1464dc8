/*
 * Edits the list of steps inside the test case form and owns the one design picker that all the
 * step cards share. A card starts a choice by passing its ids and its own write function; these
 * are kept here as a draft while the picker is open, and confirming writes the draft into the
 * form. Adding and removing go through `useFieldArray`, and both take care of what the user sees
 * or has in focus afterwards.
 */
import { Button, Input, Title } from '@mantine/core';
import { IconPlus } from '@tabler/icons-react';
import { useCallback, useMemo, useRef, useState } from 'react';
import { type Control, type FieldErrors, type UseFormRegister, useFieldArray } from 'react-hook-form';
import { lazyDialog } from '../../core/controls/lazy-screen.tsx';
import { useDesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import type { TestCaseFormValues } from '../../core/data/test-cases/test-case-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { emptyStep } from './form-values.ts';
import { StepCard } from './step-card.tsx';
import type { DesignChoice } from './step-designs.tsx';

const DesignPickerModal = lazyDialog(
  async () => (await import('../design-picker/design-picker-modal.tsx')).DesignPickerModal,
);

/**
 * Stands in until a step opens the picker, so that `choice` is never null.
 */
const noChoice: DesignChoice = { ids: [], write: () => {} };

type Props = {
  projectId: string;
  disabled?: boolean;
  control: Control<TestCaseFormValues>;
  register: UseFormRegister<TestCaseFormValues>;
  errors: FieldErrors<TestCaseFormValues>;
};

export function TestCaseStepEditor({ projectId, disabled = false, control, register, errors }: Props) {
  const { t } = useTranslation();
  // A step's own id must stay the service's.
  const { fields, append, remove } = useFieldArray({ control, name: 'steps', keyName: 'fieldKey' });
  const { data: graph } = useDesignGraphSnapshot(projectId);
  // Without a graph the map is empty: the cards then show no designs, but the ids stay in the
  // form.
  const designs = useMemo(() => new Map(graph?.designs.map((design) => [design.id, design])), [graph]);
  const card = useRef<HTMLElement>(null);
  const addButton = useRef<HTMLButtonElement>(null);
  // While the user picks, only the ids are replaced; `write` remains that of the step which
  // started the choice.
  const [choice, setChoice] = useState<DesignChoice>(noChoice);
  // Kept apart from `choice`: closing leaves the draft as it is, and the next start replaces it.
  const [isPicking, setIsPicking] = useState(false);

  const chooseDesigns = useCallback((started: DesignChoice) => {
    setChoice(started);
    setIsPicking(true);
  }, []);
  function addStep(): void {
    append(emptyStep());
    // The form gives the focus to the name of the step, and may leave its other fields out of sight.
    requestAnimationFrame(() => addButton.current?.scrollIntoView({ block: 'nearest' }));
  }
  const removeStep = useCallback(
    (index: number) => {
      // The focus would be lost with the step.
      const buttons = card.current?.querySelectorAll<HTMLElement>('.vostrel-testcase-editor__step-delete');
      // Prefers the following step, then the one before, then the add button. Of the steps 0 to 2,
      // removing 1 goes to the button of 2, removing 2 to that of 1. This has to run before
      // `remove`, while the index still fits the buttons on the page.
      (buttons?.[index + 1] ?? buttons?.[index - 1] ?? addButton.current)?.focus();
      remove(index);
    },
    [remove],
  );

  // A fault of the list as a whole can stand under `root` or directly on `steps`; those of a
  // single step go to its card by index.
  const stepsError = errors.steps?.root?.message ?? errors.steps?.message;
  return (
    <section ref={card} className="vostrel-testcase-editor__card">
      <Title order={3} size="h5">
        {t('testcases.steps.title')}
      </Title>
      {fields.map((step, index) => (
        <StepCard
          key={step.fieldKey}
          step={step}
          index={index}
          projectId={projectId}
          disabled={disabled}
          control={control}
          register={register}
          errors={errors.steps?.[index]}
          designs={designs}
          onChooseDesigns={chooseDesigns}
          onRemove={removeStep}
        />
      ))}
      {stepsError && <Input.Error data-error>{stepsError}</Input.Error>}
      <Button
        ref={addButton}
        className="vostrel-testcase-editor__add-step"
        variant="default"
        leftSection={<IconPlus size={16} aria-hidden />}
        onClick={addStep}
      >
        {t('testcases.steps.add')}
      </Button>
      <DesignPickerModal
        opened={isPicking && !disabled}
        projectId={projectId}
        selectedIds={choice.ids}
        onChange={(ids) => setChoice({ ...choice, ids })}
        onClose={() => setIsPicking(false)}
        onConfirm={() => {
          // The form may have been disabled since the picker was opened; the draft is then
          // dropped.
          if (!disabled) choice.write(choice.ids);
          setIsPicking(false);
        }}
      />
    </section>
  );
}
