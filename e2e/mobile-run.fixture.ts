import type { Page } from 'playwright-core';
import { pixel } from '../dev/devices/sample-phones.ts';
import type { Service } from '../dev/service/service.ts';
import type { ScenarioStep } from '../shared/contracts/mobile-runs/mobile-scenario.ts';
import { startApplication } from './harness/start-application.ts';
import { workspaceOf } from './workspace-page.fixture.ts';

const projectId = 'prj_dalmuri';
const appId = 'example.dalmuri.app';

type Step = Pick<ScenarioStep, 'action' | 'value'> & { element: string };

/** Saves a scenario for a test case of the sample; its steps carry out those of the test case in turn. */
async function saveScenario({ control }: Service, title: string, steps: Step[]): Promise<void> {
  const testCaseId = control.records.testCases.where({ projectId, title }).first()?.id ?? '';
  const written = control.records.testCaseSteps.where({ testCaseId }).values('id');
  const definition = {
    ...{ protocolVersion: 1, runId: 'unassigned', attemptId: 'unassigned', scenarioVersion: 1 },
    ...{ platform: 'android', appId, startMode: 'CLEAN_START' },
    steps: steps.map(({ element, ...step }, index) => ({
      ...step,
      id: `step-${index + 1}`,
      tcStepId: written[Math.min(index, written.length - 1)],
      selectorStrategy: 'resourceId',
      selectorValue: `${appId}:id/${element}`,
    })),
  };
  const path = '/api/mobile-automation/scenarios';
  await control.as('seoyeon', 'POST', path, { projectId, testCaseId, definition });
}

/** Opens the run panel with a scenario chosen for the one phone that is there. */
export async function openRunPanel(title: string, steps: Step[]) {
  const application = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
  });
  const { page, service } = application;
  const { records } = service.control;
  await saveScenario(service, title, steps);

  const { tab, button } = workspaceOf(page);
  await tab('Settings').click();
  await tab('Devices').click();
  await button('Device & app tools').click();
  await button('Run automation scenarios').click();
  const choices = { Project: '달무리 Dalmuri', 'Test case': title, App: /ANDROID/, 'Immutable scenario': /^v1/ };
  for (const [name, option] of Object.entries(choices)) {
    await page.getByRole('combobox', { name }).click();
    await page.getByRole('option', { name: option }).click();
  }
  return {
    ...application,
    button,
    run: page.getByRole('article', { name: title }),
    attempts: () => records.runAttempts.where({}).all(),
  };
}

/** Does what asks for a device, and allows that in the window that comes up. */
export async function allowWork(page: Page, ask: () => Promise<unknown>): Promise<void> {
  const asked = page.context().waitForEvent('page');
  await ask();
  const question = await asked;
  await question.getByRole('checkbox').check();
  // The window may close before the click has been reported as done.
  const allow = question.getByRole('button', { name: 'Allow' });
  await allow.click().catch(() => {});
}
