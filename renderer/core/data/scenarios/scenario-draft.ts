import { z } from 'zod';
import { AndroidAppBuild } from '../../../../shared/contracts/devices/android-app-build.ts';
import { SelectorStrategy, StartMode } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { MobileSecretName } from '../../../../shared/contracts/mobile-runs/mobile-secrets.ts';
import {
  ScenarioAction,
  scenarioActions,
  scrollDirections,
} from '../../../../shared/contracts/mobile-runs/scenario-actions.ts';
import { checkStepPhases } from '../../../../shared/contracts/mobile-runs/step-phases.ts';
import { boundedText } from '../../../../shared/contracts/primitives.ts';

export const MAX_SCENARIO_STEPS = 100;

const DraftStep = z
  .object({
    id: boundedText(200),
    /** The step of the test case that this one carries out. */
    tcStepId: z.string().min(1),
    precondition: z.boolean(),
    action: ScenarioAction,
    selectorStrategy: SelectorStrategy,
    selectorValue: z.string().max(2000),
    /** The text to type or to expect, or the direction to scroll in. */
    value: z.string().max(10_000),
    /** Names the secret to type in place of a text. */
    valueRef: z.string().max(128),
    timeoutMs: z.int().min(1).max(60_000),
  })
  .check(({ value: step, issues }) => {
    const report = (field: keyof typeof step, message: string) =>
      issues.push({ code: 'custom', message, path: [field], input: step[field], continue: true });
    // Saved steps of this kind still run, but new ones may not be written.
    if (step.selectorStrategy === 'text') report('selectorStrategy', 'UNSUPPORTED_SELECTOR');
    const { needsElement, value } = scenarioActions[step.action];
    if (needsElement && !step.selectorValue.trim()) report('selectorValue', 'REQUIRED_SELECTOR');
    if (value === 'direction' && !scrollDirections.some((direction) => direction === step.value)) {
      report('value', 'INVALID_DIRECTION');
    }
    const mayRefer =
      value === 'typedText' && !step.value && MobileSecretName.safeParse(step.valueRef).success;
    if (step.valueRef && !mayRefer) report('valueRef', 'INVALID_SECRET_REFERENCE');
  });
export type DraftStep = z.infer<typeof DraftStep>;

/** A scenario as it is being written. */
export const mobileScenarioEditorSchema = z.object({
  projectId: z.string().min(1),
  testCaseId: z.string().min(1),
  /** The registered app's record, not its package. */
  appId: z.string().min(1),
  startMode: StartMode,
  /** Only there when the version that was loaded is bound to one build of its app. */
  expectedAppBuild: AndroidAppBuild.optional(),
  steps: z
    .array(DraftStep)
    .min(1)
    .max(MAX_SCENARIO_STEPS)
    .check(({ value: steps, issues }) => {
      const report = (message: string, path: (string | number)[]) =>
        issues.push({ code: 'custom', message, path, input: steps, continue: true });
      if (new Set(steps.map(({ id }) => id)).size < steps.length) report('DUPLICATE_COMMAND_ID', []);
      for (const { index, issue } of checkStepPhases(steps.map(withPhase))) {
        report(issue, [index, 'precondition']);
      }
    }),
});
export type ScenarioDraft = z.infer<typeof mobileScenarioEditorSchema>;

function withPhase({ precondition, action }: Pick<DraftStep, 'precondition' | 'action'>) {
  return { action, phase: precondition ? ('PRECONDITION' as const) : undefined };
}

export const defaultScenarioEditorValues: ScenarioDraft = {
  projectId: '',
  testCaseId: '',
  appId: '',
  startMode: 'PREPARED_STATE',
  steps: [],
};

export const newDraftStep = (): DraftStep => ({
  id: crypto.randomUUID(),
  tcStepId: '',
  precondition: false,
  action: 'tap',
  selectorStrategy: 'resourceId',
  selectorValue: '',
  value: '',
  valueRef: '',
  timeoutMs: 10_000,
});
