import { expect, test } from 'vitest';
import { type DraftStep, defaultScenarioEditorValues, mobileScenarioEditorSchema } from './scenario-draft.ts';

const tap: DraftStep = {
  id: 'a',
  tcStepId: 'stp_1',
  precondition: false,
  action: 'tap',
  selectorStrategy: 'resourceId',
  selectorValue: 'pay',
  value: '',
  valueRef: '',
  timeoutMs: 10_000,
};
const input: DraftStep = { ...tap, action: 'input' };
const look: DraftStep = { ...tap, id: 'look', precondition: true, action: 'assertVisible' };
const place = { projectId: 'p', testCaseId: 't', appId: 'a' };
const many = (count: number) => Array.from({ length: count }, (_, index) => ({ ...tap, id: `${index}` }));

test.for<[name: string, steps: DraftStep[], ...faults: string[]]>([
  ['a tap', [tap]],
  ['no step', [], 'steps'],
  ['a hundred steps', many(100)],
  ['one step more', many(101), 'steps'],
  ['two steps with one id', [tap, tap], 'steps DUPLICATE_COMMAND_ID'],
  ['a blank selector', [{ ...tap, selectorValue: '   ' }], 'steps.0.selectorValue REQUIRED_SELECTOR'],
  ['an app without a selector', [{ ...tap, action: 'activateApp', selectorValue: '' }]],
  ['a scroll down', [{ ...tap, action: 'scroll', selectorValue: '', value: 'down' }]],
  ['a scroll Up', [{ ...tap, action: 'scroll', value: 'Up' }], 'steps.0.value INVALID_DIRECTION'],
  ['a secret', [{ ...input, valueRef: 'login.user-1' }]],
  [
    'a secret beside a text',
    [{ ...input, value: 'x', valueRef: 'login' }],
    'steps.0.valueRef INVALID_SECRET_REFERENCE',
  ],
  ['a tapped secret', [{ ...tap, valueRef: 'login' }], 'steps.0.valueRef INVALID_SECRET_REFERENCE'],
  ['a name with a space', [{ ...input, valueRef: 'a b' }], 'steps.0.valueRef INVALID_SECRET_REFERENCE'],
  [
    'the text strategy',
    [{ ...tap, selectorStrategy: 'text' }],
    'steps.0.selectorStrategy UNSUPPORTED_SELECTOR',
  ],
  [
    'a condition after a step',
    [look, tap, { ...look, id: 'late', action: 'assertText' }],
    'steps.2.precondition PRECONDITION_NOT_LEADING',
  ],
  ['nothing but a condition', [look], 'steps.0.precondition PRECONDITION_WITHOUT_MAIN'],
  [
    'a tapped condition',
    [
      { ...tap, precondition: true },
      { ...tap, id: 'b' },
    ],
    'steps.0.precondition PRECONDITION_ACTION_NOT_ALLOWED',
  ],
  [
    'everything at once',
    [{ ...tap, tcStepId: '', selectorValue: '', timeoutMs: 0 }],
    'steps.0.tcStepId',
    'steps.0.timeoutMs',
    'steps.0.selectorValue REQUIRED_SELECTOR',
  ],
])('%s', ([, steps, ...faults]) => {
  const checked = mobileScenarioEditorSchema.safeParse({ ...defaultScenarioEditorValues, ...place, steps });
  const found = checked.error?.issues.map(({ path, code, message }) =>
    [path.join('.'), ...(code === 'custom' ? [message] : [])].join(' '),
  );
  expect(found ?? []).toEqual(faults);
});
