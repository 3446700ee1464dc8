import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { SelectorStrategy, StartMode } from '../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type {
  ScenarioAction,
  ScrollDirection,
} from '../../../shared/contracts/mobile-runs/scenario-actions.ts';
import type {
  MobileRunEvent,
  MobileRunStatus,
  MobileRunVerdict,
} from '../../core/data/mobile-runs/mobile-run-records.ts';

/** What users read in place of each code of a kind. A new code needs a word before it compiles. */
type Words<Code extends string> = Readonly<Record<Code, MessageKey>>;

export const actionWords: Words<ScenarioAction> = {
  activateApp: 'desktopScenario.action.activateApp',
  input: 'desktopScenario.action.input',
  tap: 'scenarioGeneration.tap',
  scroll: 'appDiscovery.trace.SCROLL',
  waitFor: 'scenarioGeneration.waitFor',
  assertVisible: 'scenarioGeneration.assertVisible',
  assertText: 'scenarioGeneration.assertText',
};

export const startModeWords: Words<StartMode> = {
  CLEAN_START: 'desktopScenario.startMode.CLEAN_START',
  PREPARED_STATE: 'desktopScenario.startMode.PREPARED_STATE',
  CURRENT_STATE: 'desktopScenario.startMode.CURRENT_STATE',
};

export const selectorWords: Words<SelectorStrategy> = {
  resourceId: 'desktopScenario.selector.resourceId',
  accessibilityId: 'desktopScenario.selector.accessibilityId',
  xpath: 'desktopScenario.selector.xpath',
  uiAutomator: 'desktopScenario.selector.uiAutomator',
  text: 'desktopScenario.selector.text',
  predicateString: 'desktopScenario.selector.predicateString',
  classChain: 'desktopScenario.selector.classChain',
};

export const directionWords: Words<ScrollDirection> = {
  up: 'desktopScenario.direction.up',
  down: 'desktopScenario.direction.down',
  left: 'desktopScenario.direction.left',
  right: 'desktopScenario.direction.right',
};

const outcomeWords: Words<MobileRunStatus | MobileRunVerdict | MobileRunEvent['verdict']> = {
  QUEUED: 'scenarioGeneration.execution.QUEUED',
  PREPARING: 'scenarioGeneration.execution.PREPARING',
  RUNNING: 'scenarioGeneration.execution.RUNNING',
  COMPLETED: 'scenarioGeneration.execution.COMPLETED',
  ERROR: 'scenarioGeneration.execution.ERROR',
  TIMED_OUT: 'scenarioGeneration.execution.TIMED_OUT',
  CANCEL_REQUESTED: 'scenarioGeneration.execution.CANCEL_REQUESTED',
  CANCELLED: 'scenarioGeneration.execution.CANCELLED',
  PASSED: 'scenarioGeneration.execution.PASSED',
  FAILED: 'scenarioGeneration.execution.FAILED',
  BLOCKED: 'scenarioGeneration.execution.BLOCKED',
  SKIPPED: 'runnerBatch.status.SKIPPED',
  NOT_EVALUATED: 'scenarioGeneration.execution.NOT_EVALUATED',
};

/** The word for a code that comes from the service, which may know more of them than this application. */
const wordFrom = (words: Partial<Record<string, MessageKey>>, code: string): MessageKey =>
  words[code] ?? 'scenarioGeneration.execution.unknown';

/** The state or the verdict of a run, an attempt or a step. Without one nothing has been judged. */
export const outcomeKey = (code: string | null | undefined) =>
  wordFrom(outcomeWords, code ?? 'NOT_EVALUATED');

/** What a step of a run does. */
export const actionKey = (action: string) => wordFrom(actionWords, action);

const terminationWords: Partial<Record<string, MessageKey>> = {
  SCENARIO_ELIGIBILITY_CHANGED: 'scenarioValidation.queueStale',
  AGENT_SILENT: 'executionFailure.reason.unreachable',
  AGENT_REVOKED: 'desktopWorker.reason.AGENT_REVOKED',
};

/** Why the service has ended an attempt; undefined for a reason that has no words, so that its code can be told. */
export const terminationKey = (reason: string) => terminationWords[reason];
