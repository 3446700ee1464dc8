import { z } from 'zod';

type ActionRule = {
  /** Any other action concerns the app or the screen as a whole. */
  needsElement: boolean;
  /** What the step's `value` is. A secret may stand in for typed text alone. */
  value: 'app' | 'direction' | 'typedText' | 'expectedText' | null;
  /** Looks and judges, but touches nothing. */
  isAssertion: boolean;
};

/** What a scenario can do, and what each action asks of its step. */
export const scenarioActions = {
  activateApp: { needsElement: false, value: 'app', isAssertion: false },
  input: { needsElement: true, value: 'typedText', isAssertion: false },
  tap: { needsElement: true, value: null, isAssertion: false },
  scroll: { needsElement: false, value: 'direction', isAssertion: false },
  waitFor: { needsElement: true, value: null, isAssertion: false },
  assertVisible: { needsElement: true, value: null, isAssertion: true },
  assertText: { needsElement: true, value: 'expectedText', isAssertion: true },
} as const satisfies Record<string, ActionRule>;

export type ScenarioAction = keyof typeof scenarioActions;
export const ScenarioAction = z.enum(Object.keys(scenarioActions) as ScenarioAction[]);

export type ElementAction = {
  [Action in ScenarioAction]: (typeof scenarioActions)[Action]['needsElement'] extends true ? Action : never;
}[ScenarioAction];
export const ElementAction = z.enum(
  ScenarioAction.options.filter((action): action is ElementAction => scenarioActions[action].needsElement),
);

export const ASSERTION_ACTIONS: readonly ScenarioAction[] = ScenarioAction.options.filter(
  (action) => scenarioActions[action].isAssertion,
);

export const scrollDirections = ['up', 'down', 'left', 'right'] as const;
export type ScrollDirection = (typeof scrollDirections)[number];
