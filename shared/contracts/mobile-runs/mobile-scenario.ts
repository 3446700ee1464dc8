import { z } from 'zod';
import { AndroidAppBuild } from '../devices/android-app-build.ts';
import { MobilePlatform } from '../primitives.ts';
import { faultRule } from '../record-rule.ts';
import { ScenarioAction } from './scenario-actions.ts';
import { checkStepPhases, StepPhase } from './step-phases.ts';

export const SelectorStrategy = z.enum([
  'resourceId',
  'accessibilityId',
  'xpath',
  'uiAutomator',
  'text',
  'predicateString',
  'classChain',
]);
export type SelectorStrategy = z.infer<typeof SelectorStrategy>;

/** In which state a run takes the app: reset, prepared by whoever starts it, or as it is. */
export const StartMode = z.enum(['CLEAN_START', 'PREPARED_STATE', 'CURRENT_STATE']);
export type StartMode = z.infer<typeof StartMode>;

export const ScenarioStep = z.object({
  id: z.string().min(1),
  /** The test-case step that this step carries out. */
  tcStepId: z.string().optional(),
  phase: StepPhase.optional(),
  action: ScenarioAction,
  /** Stands in for an empty `selectorValue`. */
  target: z.string().optional(),
  selectorStrategy: SelectorStrategy.optional(),
  selectorValue: z.string().optional(),
  /** The app to activate, the text to type or to expect, or the direction to scroll in. */
  value: z.string().optional(),
  /** Names the mobile secret to type. */
  valueRef: z.string().optional(),
  timeoutMs: z.int().min(1).max(60_000).optional(),
});
export type ScenarioStep = z.infer<typeof ScenarioStep>;

const ScenarioSteps = z
  .array(ScenarioStep)
  .min(1)
  .max(100)
  .check(
    faultRule((steps) =>
      checkStepPhases(steps).map(({ index, issue }) => ({ message: issue, path: [index, 'phase'] })),
    ),
  );

const commonFields = {
  runId: z.string().min(1),
  attemptId: z.string().min(1),
  scenarioVersion: z.int().min(1).default(1),
};

const ScenarioProtocol1 = z.object({
  protocolVersion: z.literal(1),
  ...commonFields,
  platform: MobilePlatform,
  appId: z.string().min(1),
  startMode: StartMode.default('PREPARED_STATE'),
  steps: ScenarioSteps,
  /** Refused rather than ignored, as only protocol 2 guards the build. */
  expectedAppBuild: z.never().optional(),
});

/** Runs only on the very build that it was written for, taken as it is on the device. */
const ScenarioProtocol2 = z
  .strictObject({
    protocolVersion: z.literal(2),
    ...commonFields,
    platform: z.literal('android'),
    appId: z.string().min(1),
    startMode: StartMode.default('PREPARED_STATE'),
    steps: ScenarioSteps,
    expectedAppBuild: AndroidAppBuild,
  })
  .check(
    faultRule(({ expectedAppBuild, appId, startMode }) => {
      const faults: { message: string; path: string[] }[] = [];
      if (expectedAppBuild.packageName !== appId) {
        faults.push({ message: 'APP_BUILD_PACKAGE_MISMATCH', path: ['expectedAppBuild'] });
      }
      if (startMode !== 'CURRENT_STATE') {
        faults.push({ message: 'BUILD_GUARD_REQUIRES_CURRENT_STATE', path: ['startMode'] });
      }
      return faults;
    }),
  );

/** What a test run does on a device, step by step. */
export const MobileScenario = z.discriminatedUnion('protocolVersion', [ScenarioProtocol1, ScenarioProtocol2]);
export type MobileScenario = z.infer<typeof MobileScenario>;
