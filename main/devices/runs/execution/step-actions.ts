import { setTimeout } from 'node:timers/promises';
import type { ScenarioStep } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import {
  type ScenarioAction,
  type ScrollDirection,
  scrollDirections,
} from '../../../../shared/contracts/mobile-runs/scenario-actions.ts';
import type { StepEvent } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import { isSameText } from '../../../core/texts/same-text.ts';
import { AppiumCommandError } from '../../webdriver/appium-command-error.ts';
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
  /** How long the step may take; then the signal fires. */
  limitMs: number;
  signal: AbortSignal;
};

const pollMs = 100;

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
    if (others.length > 0) {
      const count = others.length + 1;
      return ambiguous(`다중 요소가 일치하여 입력을 중단했습니다 (일치 수: ${count}): ${selector}`);
    }
    signal.throwIfAborted();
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
    if (!direction) {
      return {
        verdict: 'BLOCKED',
        errorCode: 'PRECONDITION_FAILED',
        errorMessage: 'Scroll requires an available adapter and a literal direction (up/down/left/right).',
      };
    }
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

  /** Waits until the step's own time is up. */
  async waitFor(work) {
    for (;;) {
      const element = await findOnMovingScreen(work);
      if (element?.visible) return passed;
      await setTimeout(pollMs, undefined, { signal: work.signal });
    }
  },

  assertVisible: (work) =>
    untilMet(work, async (signal) => {
      const element = await findOne({ ...work, signal });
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
    untilMet(work, async (signal) => {
      const element = await findOne({ ...work, signal });
      const { value: expected } = work.step;
      const actual = element && (await readWords(work.driver, element, { signal }));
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
  return selectorValue || target;
}

async function find({ driver, step, signal }: StepWork): Promise<FoundElement[]> {
  const selector = selectorOf(step);
  const found = await driver.findElements(step.selectorStrategy, selector, { signal });
  if (found.length > 0) return found;
  return driver.findInSystemQuestion(step.selectorStrategy, selector, { signal });
}

async function findOne(work: StepWork): Promise<FoundElement | undefined> {
  const [element, ...others] = await find(work);
  if (others.length > 0) throw new Error('MULTIPLE_ELEMENTS_MATCHED');
  return element;
}

/** An element that disappears while it is being read counts as not there yet. */
async function findOnMovingScreen(work: StepWork): Promise<FoundElement | undefined> {
  try {
    return await findOne(work);
  } catch (error) {
    if (error instanceof AppiumCommandError && error.isElementGone) return undefined;
    throw error;
  }
}

/** Refuses a secret as the direction, and a strategy without a selector, which would scroll just anything. */
function scrollDirectionOf(step: ScenarioStep): ScrollDirection | undefined {
  const { value = 'down', valueRef, selectorStrategy } = step;
  if (valueRef !== undefined || (selectorStrategy && !selectorOf(step))) return undefined;
  return scrollDirections.find((direction) => direction === value);
}
