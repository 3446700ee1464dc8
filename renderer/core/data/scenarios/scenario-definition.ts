import type {
  MobileScenario,
  ScenarioStep,
} from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { scenarioActions } from '../../../../shared/contracts/mobile-runs/scenario-actions.ts';
import type { MobileApp } from '../mobile-apps/mobile-app.ts';
import type { ScenarioDefinition } from '../mobile-runs/mobile-run-records.ts';
import type { DraftStep, ScenarioDraft } from './scenario-draft.ts';

/**
 * The definition that a draft is saved as. Drafts are compared by its JSON text, so the order of its fields matters.
 */
export function buildScenarioDefinition(draft: ScenarioDraft, app: MobileApp): MobileScenario {
  const { expectedAppBuild, startMode } = draft;
  const rest = {
    runId: 'unassigned',
    attemptId: 'unassigned',
    scenarioVersion: 1,
    appId: app.appIdentifier,
    startMode,
    steps: draft.steps.map((step) => buildStep(step, app)),
  };
  return expectedAppBuild
    ? { protocolVersion: 2, expectedAppBuild, platform: 'android', ...rest }
    : { protocolVersion: 1, platform: app.platform === 'IOS' ? 'ios' : 'android', ...rest };
}

function buildStep(step: DraftStep, app: MobileApp): ScenarioStep {
  const { id, tcStepId, precondition, action, timeoutMs, selectorStrategy, selectorValue, valueRef } = step;
  const { needsElement, value: kind } = scenarioActions[action];
  const value = kind === 'app' ? app.appIdentifier : step.value;
  return {
    id,
    tcStepId,
    ...(precondition && { phase: 'PRECONDITION' }),
    action,
    timeoutMs,
    ...(needsElement && { selectorStrategy, selectorValue }),
    ...(kind && !valueRef && { value }),
    ...(valueRef && { valueRef }),
  };
}

/** Reads a saved scenario back into the editor; null when its app or one of its actions is not known here. */
export function readScenarioDefinition(
  { appId, platform, startMode = 'PREPARED_STATE', expectedAppBuild, ...definition }: ScenarioDefinition,
  place: Pick<ScenarioDraft, 'projectId' | 'testCaseId'>,
  apps: readonly MobileApp[],
): ScenarioDraft | null {
  const app = apps.find(
    (known) => known.appIdentifier === appId && known.platform === platform.toUpperCase(),
  );
  const isKnown = definition.steps.every(({ action }) => Object.hasOwn(scenarioActions, action));
  if (!app || !isKnown) return null;
  return {
    projectId: place.projectId,
    testCaseId: place.testCaseId,
    appId: app.id,
    startMode,
    ...(definition.protocolVersion === 2 && expectedAppBuild && { expectedAppBuild }),
    steps: definition.steps.map((step) => ({
      id: step.id,
      tcStepId: step.tcStepId ?? '',
      precondition: step.phase === 'PRECONDITION',
      action: step.action,
      selectorStrategy: step.selectorStrategy ?? 'resourceId',
      selectorValue: step.selectorValue || step.target || '',
      // The app isn't typed into the step; saving fills it in.
      value: scenarioActions[step.action].value === 'app' ? '' : (step.value ?? ''),
      valueRef: step.valueRef ?? '',
      timeoutMs: step.timeoutMs ?? 10_000,
    })),
  };
}
