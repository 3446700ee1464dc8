/*
 * Draws one step as an option of the list: its number, its action, its target or value, and icons
 * for a precondition and a fault. It takes no focus and handles no keys, but reports a click with
 * the step's id.
 */
import { IconAlertCircle, IconFlag } from '@tabler/icons-react';
import { memo } from 'react';
import { scenarioActions } from '../../../../../shared/contracts/mobile-runs/scenario-actions.ts';
import type { DraftStep } from '../../../../core/data/scenarios/scenario-draft.ts';
import { useTranslation } from '../../../../core/language/use-translation.ts';
import { actionWords } from '../../../words/code-words.ts';
import { element } from './editor-classes.ts';

type Props = {
  /**
   * Made from the row's position and not from the step, and referred to by the list's
   * `aria-activedescendant`. Both have to be built the same way.
   */
  id: string;
  step: DraftStep;
  index: number;
  isSelected: boolean;
  isFaulty: boolean;
  /**
   * Takes the id so that all rows can share one function. A new closure for each row would defeat
   * the memo.
   */
  onSelect: (id: string) => void;
};

/** Memoised, as there may be many rows. */
export const StepRow = memo(function StepRow({ id, step, index, isSelected, isFaulty, onSelect }: Props) {
  const { t } = useTranslation();
  // A step that needs an element shows its selector even if it has a value as well.
  const { action, precondition, selectorValue, value } = step;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the list has focus and keys.
    <div
      id={id}
      role="option"
      aria-selected={isSelected}
      className={element('step-row')}
      onClick={() => onSelect(step.id)}
    >
      <span className={element('step-number')}>#{index + 1}</span>
      <span>{t(actionWords[action])}</span>
      <span className={element('step-target')}>
        {scenarioActions[action].needsElement ? selectorValue : value}
      </span>
      {precondition && <IconFlag size={14} aria-label={t('desktopScenario.precondition')} />}
      {isFaulty && (
        <IconAlertCircle
          className={element('step-fault')}
          size={16}
          aria-label={t('caseScreens.validation.invalid')}
        />
      )}
    </div>
  );
});
