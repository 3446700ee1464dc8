/*
 * Shows the heading, the buttons and the fields of the selected step, and nothing when no step is
 * selected. Changes go out through `edits` under the step's id, while trials and focus moves go
 * through `actions`. Keys pressed in any of the fields bubble up to the section, which uses some
 * of them to page through the steps.
 */
import { Title } from '@mantine/core';
import type { KeyboardEvent } from 'react';
import { RefusableButton } from '../../../core/controls/refusable-button.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { element } from './steps/editor-classes.ts';
import { StepButtons } from './steps/step-buttons.tsx';
import { indexOfSelected } from './steps/step-edits.ts';
import { StepFields } from './steps/step-fields.tsx';
import type { ScenarioEditorState } from './use-scenario-editor.ts';

type Props = { editor: ScenarioEditorState; canAdd: boolean; onManageSecrets: (stepId: string) => void };

/** Stays in place while other steps are selected, and so does the focus within. */
export function StepDetails({ editor, canAdd, onManageSecrets }: Props) {
  const { t } = useTranslation();
  const { work, edits, place, tcSteps = [], faults, trial, actions, isBusy } = editor;
  const { steps } = work.draft;
  // Is -1 when nothing is selected; `steps[-1]` is then undefined and nothing is rendered.
  const index = indexOfSelected({ steps, selectedId: work.selectedId });
  const step = steps[index];
  if (!step) return null;
  // A fault of the draft as a whole has no `stepId` and so matches no step here.
  const own = faults.filter(({ stepId }) => stepId === step.id);

  function press(event: KeyboardEvent<HTMLElement>): void {
    // An open dropdown needs Escape and the paging keys for itself, and a field that has already
    // used a key has prevented its default.
    const isListOpen = (event.target as Element).getAttribute('aria-expanded') === 'true';
    if (isListOpen || event.defaultPrevented) return;
    // At either end `selectNext` leaves the selection as it is. The key is still used up, so the
    // page doesn't scroll instead.
    if (event.key === 'PageUp') edits.selectNext(-1);
    else if (event.key === 'PageDown') edits.selectNext(1);
    else if (event.key === 'Escape') actions.focusField('steps');
    else return;
    event.preventDefault();
  }
  // The focus moves first, as this component renders nothing once no step is left. With others
  // left, a neighbour gets selected and the section stays, with the button that was pressed.
  function remove(): void {
    // The focus would be lost with the last step.
    if (steps.length === 1) actions.focusField('steps');
    edits.remove();
  }

  return (
    <section className={element('step')} aria-label={`#${index + 1}`} onKeyDown={press}>
      <div className={element('step-heading')}>
        <Title order={3} size="h6">
          #{index + 1}
        </Title>
        <StepButtons
          isFirst={index === 0}
          isLast={index === steps.length - 1}
          canAdd={canAdd}
          edits={edits}
          onRemove={remove}
        />
        <RefusableButton
          className={element('trial')}
          size="xs"
          variant="default"
          refusal={trial.refusal && t(trial.refusal)}
          onClick={() => actions.tryStep(step.id)}
        >
          {t('desktopScenario.trial')}
        </RefusableButton>
      </div>
      <StepFields
        step={step}
        tcSteps={tcSteps}
        faults={new Set(own.map(({ field }) => field))}
        mayManageSecrets={place.access.canAuthor && !isBusy}
        onChange={(change) => edits.change(step.id, change)}
        onManageSecrets={() => onManageSecrets(step.id)}
      />
    </section>
  );
}
