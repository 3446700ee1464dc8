/*
 * Turns short tables of commands into scenario versions for the Android sample app. The test case
 * is found by its title, its steps give the commands something to point at, and the finished
 * definition goes to addScenarioVersion. The test cases therefore have to be in the records before
 * a scenario is added.
 */
import type {
  MobileScenario,
  ScenarioStep,
} from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { dalmuriBuild } from '../../../common/sample-app.ts';
import type { ScenarioVersion } from '../../records/mobile-runs.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import { addScenarioVersion } from '../../resources/automation/scenarios/scenario-versions.ts';

/** Which step of the test case it carries out, what it does, and the element of the app that it does it to. */
type Command = [step: number, action: ScenarioStep['action'], element: string, more?: Partial<ScenarioStep>];

const [appId, terminal] = [dalmuriBuild.packageName, 'Busan International Ferry Terminal'];

/**
 * Each testCase has to equal the title of a test case in the project, letter for letter. The first
 * number of a command counts the steps of that test case from zero, and several commands may
 * belong to one step. Because of `satisfies` the names stay literal, so addScenario accepts no
 * other name.
 */
const scenarios = {
  /** Passes. */
  heldBed: {
    testCase: 'A bed for tonight is held after three choices',
    commands: [
      [0, 'assertVisible', 'start', { phase: 'PRECONDITION' }],
      [0, 'tap', 'start'],
      [0, 'assertText', 'place_0', { value: terminal }],
      [1, 'tap', 'place_0'],
      [1, 'assertText', 'route', { value: `${terminal} → Osaka` }],
      [2, 'tap', 'departure_0'],
      [2, 'assertText', 'ship', { value: 'Starling' }],
    ],
  },
  /** Fails: the app leaves out Busan. */
  nightFromSeoul: {
    testCase: 'A night from Seoul begins with the train to Busan',
    commands: [
      [0, 'tap', 'start'],
      [0, 'assertVisible', 'place_3'],
      [1, 'tap', 'place_3'],
      [1, 'assertText', 'route', { value: 'Seoul Station → Busan → Osaka' }],
      [1, 'assertVisible', 'departure_0'],
    ],
  },
  /** Waits for secrets of the computer that runs it. */
  signIn: {
    testCase: 'Whoever has an account signs in from the first screen',
    commands: [
      [0, 'tap', 'sign_in'],
      [0, 'assertVisible', 'submit'],
      [1, 'input', 'email', { valueRef: 'tester.email' }],
      [1, 'input', 'password', { valueRef: 'tester.password' }],
      [2, 'tap', 'submit'],
      [2, 'waitFor', 'place_1'],
    ],
  },
  /** Looks only, so that it can be repeated on the app as it is. */
  firstScreen: {
    testCase: 'The first screen greets whoever opens the app',
    commands: [
      [0, 'waitFor', 'start'],
      [0, 'assertText', 'start', { value: 'Get started' }],
    ],
  },
} satisfies Record<string, { testCase: string; commands: Command[] }>;

/**
 * Throws if the project has no test case with the title. With isForOneBuild the definition names
 * the build that it expects.
 */
export function addScenario(
  db: Records,
  project: Project,
  name: keyof typeof scenarios,
  isForOneBuild = false,
): ScenarioVersion {
  const { testCase: title, commands } = scenarios[name];
  const testCase = db.testCases.where({ projectId: project.id, title }).first();
  if (!testCase) throw new Error(`No test case for ${name}`);
  const sources = db.testCaseSteps.where({ testCaseId: testCase.id }).all();
  // For heldBed the first command becomes command-1, with the selector `${appId}:id/start` and the
  // phase PRECONDITION. `more` is spread last, so it can replace any field set before it, the
  // timeout of ten seconds too. The cast gives the differently shaped tables one type in which the
  // fourth element is optional.
  const steps = (commands as Command[]).map(
    ([source, action, element, more], index): ScenarioStep => ({
      id: `command-${index + 1}`,
      tcStepId: sources[source]?.id,
      action,
      selectorStrategy: 'resourceId',
      selectorValue: `${appId}:id/${element}`,
      timeoutMs: 10_000,
      ...more,
    }),
  );
  const common = { runId: 'unassigned', attemptId: 'unassigned', scenarioVersion: 1, appId, steps };
  // Protocol 2 carries the expected build and starts from the state that the app is in; protocol 1
  // names no build and starts from a prepared state. firstScreen only looks, so it suits the first
  // of these.
  const definition: MobileScenario = isForOneBuild
    ? {
        protocolVersion: 2,
        ...common,
        platform: 'android',
        startMode: 'CURRENT_STATE',
        expectedAppBuild: dalmuriBuild,
      }
    : { protocolVersion: 1, ...common, platform: 'android', startMode: 'PREPARED_STATE' };
  return addScenarioVersion(db, testCase, definition);
}
