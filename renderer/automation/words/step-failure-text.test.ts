import { expect, test } from 'vitest';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import type { MobileRunEvent } from '../../core/data/mobile-runs/mobile-run-records.ts';
import type { Translate } from '../../core/language/use-translation.ts';
import { stepFailureText } from './step-failure-text.ts';

const inEnglish: Translate = (key, values = {}) =>
  catalogs[key].en.replace(/{{(\w+)}}/g, (_, name) => String(values[name]));

const failed = { id: 'e1', stepId: 's1', sequence: 0, durationMs: 1, errorMessage: '실패' };
const assertText = { action: 'assertText', verdict: 'FAILED', errorCode: 'ASSERTION_FAILED' } as const;
const assertVisible = { ...assertText, action: 'assertVisible', expected: 'visible: true' } as const;

const cases: [Partial<MobileRunEvent>, string][] = [
  [{ errorCode: 'ELEMENT_NOT_FOUND' }, 'Target element not found: buy'],
  [{ errorCode: 'COMMAND_TIMEOUT', action: 'waitFor' }, 'The element did not appear in time: buy'],
  [
    { ...assertText, expected: 'A', actual: 'B' },
    'The text on the screen differs. Expected: “A”. Found: “B”',
  ],
  [{ ...assertText, expected: 'A' }, 'Expected “A”, but there was no text.'],
  [{ ...assertVisible, actual: 'visible: false' }, 'The element exists but can’t be seen: buy'],
  [{ ...assertVisible, actual: 'element: null' }, 'Target element not found: buy'],
  [
    { ...assertVisible, errorCode: 'PRECONDITION_FAILED', actual: 'element: null' },
    'Execution precondition not met. Target element not found: buy',
  ],
  [{ errorCode: 'PRECONDITION_FAILED', verdict: 'BLOCKED' }, 'Not run, as a condition for it was not met.'],
  [{ verdict: 'BLOCKED' }, 'Not run, as an earlier step failed.'],
  [
    { errorCode: 'PRECONDITION_FAILED', errorMessage: 'desktopSecrets.missing' },
    catalogs['desktopSecrets.missing'].en,
  ],
  // What a code says too little of, or a service doesn't tell, stays as the computer has put it.
  [{ errorCode: 'UNKNOWN_ERROR' }, '실패'],
  [assertText, '실패'],
];

test.each(cases)('%o is told as "%s"', (event, text) => {
  const told = stepFailureText({ ...failed, action: 'tap', verdict: 'ERROR', ...event }, 'buy', inEnglish);
  expect(told).toBe(text);
});
