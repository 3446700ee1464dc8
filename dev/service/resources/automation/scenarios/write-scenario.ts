/*
 * Turns the steps of a test case into commands for a mobile scenario, using the collected screen
 * elements as the vocabulary. writeStep takes the quoted names from a step's instruction and
 * expected result, find matches each with an element, and the outcome is a list of commands or a
 * reason why there is none. writeScenario gathers both: reasons become missing inputs, commands
 * become the preview, and scenario steps are given out if no reason came up.
 */
import type { ScenarioStep } from '../../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { InspectorMappingTarget } from '../../../../../shared/contracts/mobile-runs/scenario-mapping.ts';
import { plainText } from '../../../../common/markup.ts';
import type { TestCaseSnapshot } from '../../../records/mobile-runs.ts';
import type { MissingInput, PreviewStep, Warning } from '../../../records/scenario-authoring.ts';

type Source = TestCaseSnapshot['testCase'];
type Command = PreviewStep & { target: InspectorMappingTarget; tcStepId: string };

export type WrittenScenario = {
  /**
   * Empty as soon as one step couldn't be written; preview still holds the commands of the others.
   */
  steps: ScenarioStep[];
  preview: PreviewStep[];
  missingInputs: MissingInput[];
  warnings: Warning[];
};

/**
 * matchAll demands the g flag. The patterns below go without it, because test would then carry its
 * position over from one text to the next.
 */
const quoted = /["“「『]([^"”」』]+)["”」』]/g;
/**
 * The English words count at the start of the instruction, the others anywhere in it.
 */
const looking = /^(look|check|see|read|wait)\b|확인|본다|기다|見|確認|待/i;
const changing = /\b(pay|buy|purchase|delete|remove|submit|save)\b|결제|구매|삭제|저장|購入|支払|削除|保存/i;
const secret = /password|passcode|\bpin\b|\botp\b|비밀번호|인증번호|パスワード|暗証/i;

/**
 * Reads a test case as a patient tester would: what stands in quotation marks names something on the screens that
 * were collected. What cannot be told from that is asked back, never guessed.
 */
export function writeScenario(testCase: Source, targets: InspectorMappingTarget[]): WrittenScenario {
  const missingInputs: MissingInput[] = [];
  const commands = testCase.steps.flatMap((step, index) => {
    const written = writeStep(step, targets);
    if (Array.isArray(written)) return written;
    // The reference counts from 1, so a gap in the third step is reported as step_3.
    missingInputs.push({ sourceStepRef: `step_${index + 1}`, reason: written });
    return [];
  });
  const warnings: Warning[] = ['CHECK_EXPECTATIONS', 'SELECTOR_REVALIDATION_REQUIRED'];
  if (testCase.preconditions) warnings.push('PREPARED_STATE_REQUIRED');
  if (commands.some(({ action }) => action === 'assertText')) warnings.push('ASSERTION_TEXT_INFERRED');
  const isComplete = missingInputs.length === 0;
  return {
    missingInputs,
    warnings,
    preview: commands.map(({ target: _, tcStepId: __, ...shown }) => shown),
    steps: isComplete ? commands.map(toScenarioStep) : [],
  };
}

/** The commands for a step, or what keeps it from being written. */
function writeStep(
  step: Source['steps'][number],
  targets: InspectorMappingTarget[],
): Command[] | MissingInput['reason'] {
  const instruction = plainText(step.descriptionHTML ?? step.title ?? '');
  const expectation = plainText(step.expectedResultHTML ?? '');
  // This reads the whole instruction with its quoted names, so a tap on "Delete" is turned down
  // too. The first reason that applies is the one reported.
  if (changing.test(instruction)) return 'UNSUPPORTED_ACTION';
  if (!expectation) return 'EXPECTED_RESULT_MISSING';
  const acted = namesIn(instruction);
  const expected = namesIn(expectation);
  // A step that merely looks or waits may do without a name; its expected result then supplies the
  // commands.
  if (acted.length === 0 && !looking.test(instruction)) return 'TARGET_MISSING';
  if (acted.some((name) => secret.test(name))) return 'SENSITIVE_INPUT';
  if (expected.length === 0) return 'EXPECTED_RESULT_UNCLEAR';

  const common = { sourceStepTitle: instruction, sourceExpectedResult: expectation, tcStepId: step.id };
  const commands: Command[] = [];
  // Names to act on come before expected ones, and the index tells them apart: with one acted name
  // and one expected, index 0 acts and index 1 is waited for.
  for (const [index, name] of [...acted, ...expected].entries()) {
    const found = find(name, targets);
    // One name without a clear element gives up the whole step, including the commands already
    // collected for it.
    if (typeof found === 'string') return found;
    const isExpected = index >= acted.length;
    const command = { ...common, target: found, targetLabel: name, expectedText: null };
    if (isExpected) {
      commands.push({ ...command, action: 'waitFor' });
      // find ignores case but this comparison doesn't: "welcome" finds the label "Welcome" and is
      // waited for, without a text assertion.
      if (found.label === name) commands.push({ ...command, action: 'assertText', expectedText: name });
    } else if (found.allowedActions.includes('input')) {
      // A selector ending in /email gives the reference mobile.email.
      commands.push({ ...command, action: 'input', valueRef: `mobile.${lastPart(found)}` });
    } else if (looking.test(instruction)) {
      commands.push({ ...command, action: 'assertVisible' });
    } else {
      if (!found.allowedActions.includes('tap')) return 'UNSUPPORTED_ACTION';
      commands.push({ ...command, action: 'tap' });
    }
  }
  return commands;
}

const namesIn = (text: string) => [...text.matchAll(quoted)].map(([, name = '']) => name.trim());

/** The element that bears this name. The same element may have been collected with several screens. */
function find(
  name: string,
  targets: InspectorMappingTarget[],
): InspectorMappingTarget | 'TARGET_MISSING' | 'TARGET_AMBIGUOUS' {
  const isNamed = ({ label }: InspectorMappingTarget) => label.toLowerCase() === name.toLowerCase();
  const byLabel = targets.filter(isNamed);
  // Labels go first; ids are tried when no label fits, so an id can't make a matching label
  // ambiguous.
  const found =
    byLabel.length > 0 ? byLabel : targets.filter((target) => lastPart(target) === name.toLowerCase());
  const [target] = found;
  if (!target) return 'TARGET_MISSING';
  // Two finds with the same selector are one element seen on two screens, and the first is taken.
  // Different selectors under one name are ambiguous.
  const isOne = found.every(({ selectorValue }) => selectorValue === target.selectorValue);
  return isOne ? target : 'TARGET_AMBIGUOUS';
}

/** An input has no text of its own, but its id often says what belongs there. */
const lastPart = ({ selectorValue }: InspectorMappingTarget) =>
  selectorValue.split('/').at(-1)?.toLowerCase() ?? '';

/**
 * The index runs over the commands of all steps, which keeps the ids unique: if the first step
 * gives two commands, the second starts at command-3.
 */
function toScenarioStep(
  { target, tcStepId, action, valueRef, expectedText }: Command,
  index: number,
): ScenarioStep {
  const { selectorStrategy, selectorValue } = target;
  return {
    id: `command-${index + 1}`,
    tcStepId,
    action,
    selectorStrategy,
    selectorValue,
    ...(valueRef && { valueRef }),
    ...(expectedText && { value: expectedText }),
    timeoutMs: 10_000,
  };
}
