/*
 * Shows the steps as a listbox in which the container keeps the focus and `aria-activedescendant`
 * points to the selected row. Keys and clicks change the selection through `edits`, and the new
 * `selectedId` comes back as a prop. The selected row is then scrolled into view.
 */
import { type KeyboardEvent, memo, useEffect, useId, useRef } from 'react';
import type { DraftStep } from '../../../../core/data/scenarios/scenario-draft.ts';
import { useTranslation } from '../../../../core/language/use-translation.ts';
import type { StepEdits } from './create-step-edits.ts';
import type { DraftFault } from './draft-faults.ts';
import { element } from './editor-classes.ts';
import { StepRow } from './step-row.tsx';

type Props = {
  steps: DraftStep[];
  selectedId: string;
  faults: DraftFault[];
  edits: StepEdits;
  /** Moves the focus to the details of the selected step. */
  onEdit: () => void;
};

/** All steps at a glance. The list itself has the focus, so that it stays while rows move and go. */
export const StepList = memo(function StepList({ steps, selectedId, faults, edits, onEdit }: Props) {
  const { t } = useTranslation();
  const id = useId();
  const list = useRef<HTMLDivElement>(null);
  // Is -1 when nothing is selected. No row is then marked, and the effect finds no child to scroll
  // to.
  const selected = steps.findIndex((step) => step.id === selectedId);
  // Faults of the whole draft add undefined to the set, which matches no row.
  const faulty = new Set(faults.map(({ stepId }) => stepId));

  useEffect(() => {
    // Depends on the position, so it also follows a step that is moved. `nearest` leaves the list
    // still when the row is already visible.
    list.current?.children[selected]?.scrollIntoView({ block: 'nearest' });
  }, [selected]);

  function press(event: KeyboardEvent): void {
    // Alt with an arrow doesn't get here, as the step editor has caught it before.
    const keys: Record<string, () => void> = {
      ArrowUp: () => edits.selectNext(-1),
      ArrowDown: () => edits.selectNext(1),
      Home: () => edits.select(steps[0]?.id ?? ''),
      End: () => edits.select(steps.at(-1)?.id ?? ''),
      Delete: edits.remove,
      Enter: onEdit,
    };
    const act = keys[event.key];
    // Other keys, such as Tab, keep their usual effect.
    if (!act) return;
    event.preventDefault();
    act();
  }

  return (
    <div
      ref={list}
      role="listbox"
      tabIndex={0}
      data-field="steps"
      className={element('step-list')}
      aria-label={t('desktopScenario.steps', { count: steps.length })}
      aria-activedescendant={selected === -1 ? undefined : `${id}-${selected}`}
      onKeyDown={press}
    >
      {steps.map((step, index) => (
        <StepRow
          key={step.id}
          id={`${id}-${index}`}
          step={step}
          index={index}
          isSelected={index === selected}
          isFaulty={faulty.has(step.id)}
          onSelect={edits.select}
        />
      ))}
    </div>
  );
});
