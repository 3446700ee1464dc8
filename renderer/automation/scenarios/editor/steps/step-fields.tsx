/*
 * Renders the form fields of one step and reports each change as a partial step, without keeping
 * any state of its own. The action decides which fields there are: its entry in `scenarioActions`
 * says whether an element is needed and what kind of value it takes. Each field carries its name
 * as `data-field`, by which it can be focused, and shows an error when that name is among the
 * faults. Changing the action goes through `chooseAction`, which also resets the fields that no
 * longer fit.
 */
import { Button, Checkbox, NumberInput, Select, Textarea, TextInput } from '@mantine/core';
import type { MessageKey } from '../../../../../shared/catalogs/catalogs.ts';
import { SelectorStrategy } from '../../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import {
  ScenarioAction,
  scenarioActions,
  scrollDirections,
} from '../../../../../shared/contracts/mobile-runs/scenario-actions.ts';
import { PRECONDITION_ACTIONS } from '../../../../../shared/contracts/mobile-runs/step-phases.ts';
import type { DraftStep } from '../../../../core/data/scenarios/scenario-draft.ts';
import type { TestCaseStep } from '../../../../core/data/test-cases/test-case-records.ts';
import { fieldClasses, selectClasses } from '../../../../core/forms/field-classes.ts';
import { useTranslation } from '../../../../core/language/use-translation.ts';
import { actionWords, directionWords, selectorWords } from '../../../words/code-words.ts';
import { element } from './editor-classes.ts';
import { chooseAction, type StepChange } from './step-edits.ts';
import { TcStepChoice } from './tc-step-choice.tsx';

type Props = {
  step: DraftStep;
  tcSteps: TestCaseStep[];
  /** The fields that keep the step from being saved. */
  faults: ReadonlySet<string>;
  /**
   * Only turns off the button that opens the dialog. The reference can still be typed by hand.
   */
  mayManageSecrets: boolean;
  /**
   * Gets just the fields that change, which are then merged into the step. A new action can bring
   * several at once, and choosing the same one again brings none.
   */
  onChange: (change: StepChange) => void;
  onManageSecrets: () => void;
};

/**
 * Derived from the contract's enum, so a strategy added there is offered here, too, and is looked
 * up in `selectorWords`. Only `text` is held back.
 */
const strategies = SelectorStrategy.exclude(['text']).options;
/**
 * For selectors, texts and secret names, which have to stay exactly as typed and would mostly be
 * marked as misspelt.
 */
const plainText = { autoComplete: 'off', spellCheck: false } as const;

/** What the step does, on which element, with which text. */
export function StepFields({ step, tcSteps, faults, mayManageSecrets, onChange, onManageSecrets }: Props) {
  const { t } = useTranslation();
  const { action } = step;
  // A `direction` gets a choice of directions, `expectedText` a text area, and `typedText` a text
  // area and the secret's reference. With another kind there is no value field. A selector that is
  // hidden because the new action needs no element stays in the step, and is there again when the
  // action changes back.
  const { needsElement, value } = scenarioActions[action];
  // Takes the codes and their words together, so that the type checker can hold the two against
  // each other. The options keep the order of the codes.
  const choicesOf = <Code extends string>(codes: readonly Code[], words: Record<Code, MessageKey>) =>
    codes.map((code) => ({ value: code, label: t(words[code]) }));
  /** The props of every field: the name by which it is focused, and its error. */
  const field = (name: keyof DraftStep) => ({
    'data-field': name,
    error: faults.has(name) && t('desktopScenario.invalid'),
  });
  // The selects can report null, which the handlers drop so that a step never loses its action,
  // strategy or direction. Going from an action with a direction to one with typed text turns
  // `value` from `down` into an empty string; the other way round, `abc` becomes `down` and the
  // reference is emptied. The timeout isn't clamped: 70000 stays as typed, beyond the maximum of
  // 60000, instead of being changed silently. Clearing that field gives `Number('')`, which is 0
  // and shows as empty again.
  return (
    <div className={element('step-fields')}>
      <TcStepChoice
        {...field('tcStepId')}
        tcSteps={tcSteps}
        value={step.tcStepId}
        onChange={(tcStepId) => onChange({ tcStepId })}
      />
      <Select
        {...field('action')}
        classNames={selectClasses(element('action'))}
        label={t('desktopScenario.action')}
        data={choicesOf(ScenarioAction.options, actionWords)}
        value={action}
        onChange={(chosen) => chosen && onChange(chooseAction(step, chosen))}
        searchable
        selectFirstOptionOnChange
        allowDeselect={false}
      />
      {needsElement && (
        <>
          <Select
            {...field('selectorStrategy')}
            classNames={selectClasses(element('selector-strategy'))}
            label={t('desktopScenario.selectorStrategy')}
            data={choicesOf(strategies, selectorWords)}
            value={step.selectorStrategy}
            onChange={(selectorStrategy) => selectorStrategy && onChange({ selectorStrategy })}
            searchable
            selectFirstOptionOnChange
            allowDeselect={false}
          />
          <TextInput
            {...field('selectorValue')}
            {...plainText}
            classNames={fieldClasses(element('selector-value'))}
            label={t('desktopScenario.selectorValue')}
            value={step.selectorValue}
            maxLength={2000}
            onChange={({ currentTarget }) => onChange({ selectorValue: currentTarget.value })}
          />
        </>
      )}
      {value === 'direction' && (
        <Select
          {...field('value')}
          classNames={selectClasses(element('value'))}
          label={t('desktopScenario.value')}
          data={choicesOf(scrollDirections, directionWords)}
          value={step.value}
          onChange={(value) => value && onChange({ value })}
          allowDeselect={false}
        />
      )}
      {(value === 'typedText' || value === 'expectedText') && (
        <Textarea
          {...field('value')}
          {...plainText}
          classNames={fieldClasses(element('value'))}
          label={t('desktopScenario.value')}
          value={step.value}
          maxLength={10_000}
          autosize
          minRows={1}
          maxRows={6}
          onChange={({ currentTarget }) => onChange({ value: currentTarget.value })}
        />
      )}
      <NumberInput
        {...field('timeoutMs')}
        classNames={fieldClasses(element('timeout'))}
        label={t('desktopScenario.timeout')}
        // An empty field stands for 0, which can't be saved.
        value={step.timeoutMs || ''}
        min={1}
        max={60_000}
        clampBehavior="none"
        allowDecimal={false}
        allowNegative={false}
        step={1000}
        onChange={(typed) => onChange({ timeoutMs: Number(typed) })}
      />
      {value === 'typedText' && (
        <div className={element('secret')}>
          <TextInput
            {...field('valueRef')}
            {...plainText}
            classNames={fieldClasses(element('value-ref'))}
            label={t('desktopScenario.valueRef')}
            description={t('desktopScenario.secretNotice')}
            inputWrapperOrder={['label', 'input', 'description', 'error']}
            value={step.valueRef}
            maxLength={128}
            onChange={({ currentTarget }) => onChange({ valueRef: currentTarget.value })}
          />
          <Button variant="default" disabled={!mayManageSecrets} onClick={onManageSecrets}>
            {t('desktopSecrets.manage')}
          </Button>
        </div>
      )}
      {PRECONDITION_ACTIONS.includes(action) && (
        <Checkbox
          {...field('precondition')}
          className={element('precondition')}
          label={t('desktopScenario.precondition')}
          description={t('desktopScenario.preconditionHelp')}
          checked={step.precondition}
          onChange={({ currentTarget }) => onChange({ precondition: currentTarget.checked })}
        />
      )}
    </div>
  );
}
