/*
 * Carries out the actions of a scenario on the device and turns what comes of them into outcomes.
 * Input, tap and a scroll with a selector look their target up once and go on only if exactly one
 * element matches. The waiting and asserting actions hand their check to `untilMet`, which repeats
 * it until it passes or the step's signal ends the wait. Errors of the driver pass through as
 * exceptions, so the caller has to turn them into outcomes.
 */
import type { ScenarioStep } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import {
  type ScenarioAction,
  type ScrollDirection,
  scrollDirections,
} from '../../../../shared/contracts/mobile-runs/scenario-actions.ts';
import type { StepEvent } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import { isSameText } from '../../../core/texts/same-text.ts';
import type { FoundElement } from '../../webdriver/element-client.ts';
import { readWords } from '../../webdriver/read-words.ts';
import { replaceText } from '../../webdriver/text-fields.ts';
import type { WebDriverClient } from '../../webdriver/webdriver-client.ts';
import type { TypedValues } from './typed-values.ts';
import { untilMet } from './until-met.ts';

export type StepOutcome = Pick<StepEvent, 'verdict' | 'errorCode' | 'errorMessage' | 'expected' | 'actual'>;

export type StepWork = {
  driver: WebDriverClient;
  step: ScenarioStep;
  typed: TypedValues;
  /** Also fires when the step's time is up. */
  signal: AbortSignal;
  /** Keeps what is still amiss: it is what came of the step if its time runs out. */
  note: (unmet: StepOutcome | undefined) => void;
};

const passed: StepOutcome = { verdict: 'PASSED' };

const notFound = (errorMessage: string): StepOutcome => ({
  verdict: 'FAILED',
  errorCode: 'ELEMENT_NOT_FOUND',
  errorMessage,
});

const ambiguous = (errorMessage: string): StepOutcome => ({
  verdict: 'BLOCKED',
  errorCode: 'MULTIPLE_ELEMENTS_MATCHED',
  errorMessage,
});

/** What a check sees in a list that may yet get shorter. */
const several = ambiguous('MULTIPLE_ELEMENTS_MATCHED');

/** What each action does. Every failure that is not among these outcomes is thrown. */
export const stepActions: Record<ScenarioAction, (work: StepWork) => Promise<StepOutcome>> = {
  async activateApp({ driver, step, signal }) {
    await driver.activateApp(step.value ?? '', { signal });
    return passed;
  },

  async input(work) {
    const { driver, step, typed, signal } = work;
    const selector = selectorOf(step);
    const [element, ...others] = await find(work);
    if (!element) return notFound(`요소를 찾을 수 없습니다: ${selector}`);
    // Typing into the first of several matches could fill the wrong field, so nothing is typed.
    if (others.length > 0) {
      // `others` leaves out the first match: with three matches it holds 2, and the message says
      // 3.
      const count = others.length + 1;
      return ambiguous(`다중 요소가 일치하여 입력을 중단했습니다 (일치 수: ${count}): ${selector}`);
    }
    // The step may have been stopped during the lookup; this keeps a stopped step from still
    // changing the field.
    signal.throwIfAborted();
    // `textOf` throws on an unresolved secret before `replaceText` is called, so the field is left
    // as it was.
    await replaceText(driver, element.id, typed.textOf(step), { signal });
    return passed;
  },

  async tap(work) {
    const { driver, step, signal } = work;
    const selector = selectorOf(step);
    const [element, ...others] = await find(work);
    if (!element) return notFound(`탭 대상 요소를 찾을 수 없습니다: ${selector}`);
    if (others.length > 0) return ambiguous(`다중 요소가 일치하여 임의 클릭을 차단했습니다: ${selector}`);
    signal.throwIfAborted();
    await driver.tapElement(element.id, { signal });
    return passed;
  },

  async scroll(work) {
    const { driver, step, signal } = work;
    const direction = scrollDirectionOf(step);
    // No direction comes back for an unknown word, for a secret reference and for a strategy
    // without a selector, so all three end here before the device is asked for anything.
    if (!direction) {
      return {
        verdict: 'BLOCKED',
        errorCode: 'PRECONDITION_FAILED',
        errorMessage: 'Scroll requires an available adapter and a literal direction (up/down/left/right).',
      };
    }
    // A step that gets here without a selector has no strategy either, so it means a scroll
    // without a target element.
    if (!selectorOf(step)) {
      await driver.scroll(direction, undefined, { signal });
      return passed;
    }
    const [element, ...others] = await find(work);
    const refusal = 'Scroll target must match exactly one element.';
    if (!element) return notFound(refusal);
    if (others.length > 0) return ambiguous(refusal);
    await driver.scroll(direction, element.id, { signal });
    return passed;
  },

  waitFor: (work) =>
    untilMet(work, async () => {
      const [element, ...others] = await find(work);
      // Returned rather than thrown, so that `untilMet` notes it and looks again: a list that
      // shrinks from two matches to one visible element still passes.
      if (others.length > 0) return several;
      // Absent and hidden both give undefined, which is noted too and so takes the place of an
      // earlier ambiguity.
      return element?.visible ? passed : undefined;
    }),

  assertVisible: (work) =>
    untilMet(work, async () => {
      const [element, ...others] = await find(work);
      if (others.length > 0) return several;
      if (element?.visible) return passed;
      return {
        verdict: 'FAILED',
        errorCode: 'ASSERTION_FAILED',
        expected: 'visible: true',
        actual: element ? 'visible: false' : 'element: null',
        errorMessage: `요소가 화면에 표시되지 않습니다: ${selectorOf(work.step)}`,
      };
    }),

  assertText: (work) =>
    untilMet(work, async () => {
      const [element, ...others] = await find(work);
      if (others.length > 0) return several;
      const { value: expected } = work.step;
      // Without an element `actual` stays undefined. The test of `element` on the next line is
      // needed because undefined is compared as empty text, and an empty expectation would
      // otherwise pass with nothing on the screen.
      const actual = element && (await readWords(work.driver, element, { signal: work.signal }));
      if (element && isSameText(actual ?? '', expected ?? '')) return passed;
      return {
        verdict: 'FAILED',
        errorCode: 'ASSERTION_FAILED',
        expected,
        actual,
        errorMessage: `기대 텍스트 불일치: 기대값="${expected ?? ''}", 실제값="${actual ?? ''}"`,
      };
    }),
};

function selectorOf({ selectorValue, target = '' }: ScenarioStep): string {
  // `||` also passes over an empty `selectorValue`, which `??` would keep: an empty one with the
  // target "Login" gives "Login".
  return selectorValue || target;
}

async function find({ driver, step, signal }: StepWork): Promise<FoundElement[]> {
  const selector = selectorOf(step);
  const found = await driver.findElements(step.selectorStrategy, selector, { signal });
  if (found.length > 0) return found;
  // Asked only when the first search finds nothing, so matches from both places are never added up
  // to an ambiguity. An element that is absent costs two searches at each check.
  return driver.findInSystemQuestion(step.selectorStrategy, selector, { signal });
}

/** Refuses a secret as the direction, and a strategy without a selector, which would scroll just anything. */
function scrollDirectionOf(step: ScenarioStep): ScrollDirection | undefined {
  const { value = 'down', valueRef, selectorStrategy } = step;
  if (valueRef !== undefined || (selectorStrategy && !selectorOf(step))) return undefined;
  // The comparison is exact and gives undefined for any other word, so "Down" is refused while
  // "down" is taken.
  return scrollDirections.find((direction) => direction === value);
}
