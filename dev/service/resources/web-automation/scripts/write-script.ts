import type { WebEnvironment } from '../../../../../shared/contracts/web-runs/web-environment.ts';
import type { WebSourceSnapshot } from '../../../../../shared/contracts/web-runs/web-run-snapshot.ts';
import type { WebAction, WebScriptDefinition } from '../../../../../shared/contracts/web-runs/web-script.ts';
import { plainText } from '../../../../common/markup.ts';
import { isLook, readExpectation, readInstruction } from './read-step.ts';
import type { Command } from './step-phrases.ts';

export const limits: WebScriptDefinition['limits'] = {
  runTimeoutMs: 120_000,
  actionTimeoutMs: 10_000,
  generationTimeoutMs: 60_000,
  maxActions: 100,
};

export type Brief = {
  source: WebSourceSnapshot;
  environment: WebEnvironment;
  /** The halves of an account that the computer has for this environment. */
  credentialFields: readonly ('username' | 'password')[];
  /** What has to be done after the last step of the test case. */
  instructions?: string;
};

/**
 * Reads a test case as a patient tester would: what stands in quotation marks names an address, an element or a
 * text of the site. Nothing is guessed: without clear words for every step there is no script.
 */
export function writeScript(brief: Brief): WebScriptDefinition | undefined {
  const { steps } = brief.source.testCase;
  const actions: WebAction[] = [];
  for (const [index, step] of steps.entries()) {
    const instruction = plainText(step.descriptionHTML ?? step.title ?? '');
    const done = readInstruction(instruction);
    const more = readInstruction(index === steps.length - 1 ? (brief.instructions ?? '') : '');
    const expected = readExpectation(plainText(step.expectedResultHTML ?? ''));
    if (!done || !more || !expected?.length) return undefined;
    if (done.length === 0 && !isLook(instruction)) return undefined;
    const commands = [...done, ...expected.flatMap((check) => awaited(check, done)), ...more];
    if (!commands.every((command) => isPossible(command, brief))) return undefined;
    for (const command of commands) {
      actions.push({ id: `action-${actions.length + 1}`, tcStepId: step.id, ...command });
    }
  }
  const isWithinLimits = actions.length > 0 && actions.length <= limits.maxActions;
  return isWithinLimits ? { schemaVersion: 1, limits, steps: actions } : undefined;
}

/** What another page or a click brings may take a moment. */
function awaited(check: Command, done: Command[]): Command[] {
  const isAtOnce = done.every(({ action }) => action !== 'click' && action !== 'navigate');
  if (isAtOnce || !('target' in check && check.target)) return [check];
  return [{ action: 'waitFor', target: check.target, state: 'visible' }, check];
}

function isPossible(command: Command, { environment, credentialFields }: Brief): boolean {
  if (command.action === 'fill') {
    return command.value.kind === 'literal' || credentialFields.includes(command.value.field);
  }
  const address =
    command.action === 'navigate' ? command.url : command.action === 'assertUrl' ? command.expected : '/';
  const { origin } = new URL(address, environment.baseUrl);
  return environment.allowedOrigins.includes(origin);
}
