import { expect, test } from 'vitest';
import { MobileScenario } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { MobileApp } from '../mobile-apps/mobile-app.ts';
import { buildScenarioDefinition, readScenarioDefinition } from './scenario-definition.ts';
import { newDraftStep, type ScenarioDraft } from './scenario-draft.ts';

const app: MobileApp = {
  id: 'app_1',
  projectId: 'p',
  name: 'Moon',
  platform: 'ANDROID',
  appIdentifier: 'example.moon',
  updatedAt: '2026-01-01T00:00:00.000Z',
};
const step = (id: string) => ({ ...newDraftStep(), id, tcStepId: 'stp', selectorValue: 'field' });
const draft: ScenarioDraft = {
  projectId: 'p',
  testCaseId: 't',
  appId: app.id,
  startMode: 'PREPARED_STATE',
  steps: [
    { ...step('see'), precondition: true, action: 'assertVisible', value: 'left over' },
    { ...step('open'), action: 'activateApp' },
    { ...step('type'), action: 'input', value: 'mina' },
    { ...step('hide'), action: 'input', valueRef: 'login.password' },
    { ...step('down'), action: 'scroll', value: 'down' },
    step('tap'),
  ],
};

test('each step carries what its action needs and nothing else, and comes back as it was', () => {
  const definition = buildScenarioDefinition(draft, app);
  const common = { tcStepId: 'stp', timeoutMs: 10_000 };
  const field = { selectorStrategy: 'resourceId', selectorValue: 'field' };
  expect(definition.steps).toStrictEqual([
    { id: 'see', ...common, phase: 'PRECONDITION', action: 'assertVisible', ...field },
    { id: 'open', ...common, action: 'activateApp', value: 'example.moon' },
    { id: 'type', ...common, action: 'input', ...field, value: 'mina' },
    { id: 'hide', ...common, action: 'input', ...field, valueRef: 'login.password' },
    { id: 'down', ...common, action: 'scroll', value: 'down' },
    { id: 'tap', ...common, action: 'tap', ...field },
  ]);
  expect(MobileScenario.safeParse(definition).success).toBe(true);

  const again = readScenarioDefinition(definition, draft, [app]);
  expect(again && JSON.stringify(buildScenarioDefinition(again, app))).toBe(JSON.stringify(definition));
  expect(readScenarioDefinition(definition, draft, [{ ...app, platform: 'IOS' }])).toBeNull();
  const newer = { ...definition, steps: [{ id: 'new', action: 'pinch' as 'tap' }] };
  expect(readScenarioDefinition(newer, draft, [app])).toBeNull();
});

test('a scenario that is bound to one build stays bound', () => {
  const expectedAppBuild = {
    schemaVersion: 1 as const,
    platform: 'ANDROID' as const,
    packageName: app.appIdentifier,
    apks: [{ name: 'base.apk', sha256: 'a'.repeat(64) }],
    fingerprint: 'b'.repeat(64),
  };
  const bound = buildScenarioDefinition({ ...draft, startMode: 'CURRENT_STATE', expectedAppBuild }, app);
  expect(MobileScenario.safeParse(bound).success).toBe(true);
  expect(readScenarioDefinition(bound, draft, [app])).toMatchObject({ expectedAppBuild, appId: app.id });
});
