import { z } from 'zod';
import { boundedText, ScopeId } from '../primitives.ts';
import { isDistinct, rule } from '../record-rule.ts';

/** The most steps that a script, its source test case or its result may have. */
export const MAX_SCRIPT_STEPS = 500;

/** How a step finds its element. */
export const WebLocator = z.discriminatedUnion('by', [
  z.strictObject({
    by: z.literal('role'),
    role: z.enum([
      'button',
      'link',
      'textbox',
      'searchbox',
      'checkbox',
      'radio',
      'combobox',
      'option',
      'heading',
      'dialog',
      'tab',
      'menuitem',
      'spinbutton',
    ]),
    name: boundedText(1000),
  }),
  z.strictObject({ by: z.enum(['label', 'testId', 'css']), value: boundedText(1000) }),
]);
export type WebLocator = z.infer<typeof WebLocator>;

/** What a step types: a text, or half of the QA account that only this computer knows. */
export const WebFillValue = z.discriminatedUnion('kind', [
  z.strictObject({ kind: z.literal('literal'), text: z.string().max(10_000) }),
  z.strictObject({ kind: z.literal('credential'), field: z.enum(['username', 'password']) }),
]);
export type WebFillValue = z.infer<typeof WebFillValue>;

const ActionTimeout = z.int().min(100).max(30_000);

/** `id` names the script step, `tcStepId` the step of the test case that it carries out. */
const stepFields = { id: ScopeId, tcStepId: ScopeId };

export const WebAction = z.discriminatedUnion('action', [
  z.strictObject({ ...stepFields, action: z.literal('navigate'), url: boundedText(2048) }),
  z.strictObject({ ...stepFields, action: z.literal('click'), target: WebLocator }),
  z.strictObject({ ...stepFields, action: z.literal('fill'), target: WebLocator, value: WebFillValue }),
  z.strictObject({
    ...stepFields,
    action: z.literal('scroll'),
    target: WebLocator.optional(),
    direction: z.enum(['UP', 'DOWN']),
    pixels: z.int().min(1).max(2000),
  }),
  z.strictObject({
    ...stepFields,
    action: z.literal('waitFor'),
    target: WebLocator,
    state: z.enum(['visible', 'hidden']),
    timeoutMs: ActionTimeout.optional(),
  }),
  z.strictObject({ ...stepFields, action: z.literal('finish') }),
  z.strictObject({
    ...stepFields,
    action: z.literal('selectOption'),
    target: WebLocator,
    value: z.string().max(1000),
  }),
  z.strictObject({ ...stepFields, action: z.literal('assertVisible'), target: WebLocator }),
  z.strictObject({
    ...stepFields,
    action: z.literal('assertText'),
    target: WebLocator,
    expected: boundedText(10_000),
  }),
  z.strictObject({ ...stepFields, action: z.literal('assertUrl'), expected: boundedText(2048) }),
]);
export type WebAction = z.infer<typeof WebAction>;

type Script = {
  limits: { runTimeoutMs: number; actionTimeoutMs: number; maxActions: number };
  steps: WebAction[];
};

const keepsLimits = ({ limits, steps }: Script) =>
  isDistinct(steps.map(({ id }) => id)) &&
  steps.length <= limits.maxActions &&
  limits.actionTimeoutMs <= limits.runTimeoutMs &&
  steps.every(({ action }, index) => action !== 'finish' || index === steps.length - 1) &&
  steps.every((step) => step.action !== 'waitFor' || (step.timeoutMs ?? 0) <= limits.actionTimeoutMs);

/** What a web test run does, step by step. */
export const WebScriptDefinition = z
  .strictObject({
    schemaVersion: z.literal(1),
    limits: z.strictObject({
      runTimeoutMs: z.int().min(1000).max(1_800_000),
      actionTimeoutMs: ActionTimeout,
      generationTimeoutMs: z.int().min(1000).max(120_000),
      maxActions: z.int().min(1).max(MAX_SCRIPT_STEPS),
    }),
    steps: z.array(WebAction).min(1).max(MAX_SCRIPT_STEPS),
  })
  .check(rule(keepsLimits, 'Invalid step identities or execution limits'));
export type WebScriptDefinition = z.infer<typeof WebScriptDefinition>;
