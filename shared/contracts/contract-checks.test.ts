import { describe, expect, it } from 'vitest';
import { z } from 'zod';
import { assertJsonBudget, assertSafeText, parseContract } from './contract-checks.ts';
import { validateInteractionAnswer } from './discovery/interaction-answer-check.ts';

/** The code and paths with which a check fails; undefined when it passes. */
function failureOf(check: () => unknown): unknown {
  try {
    check();
    return undefined;
  } catch (error) {
    return error;
  }
}

it('assertJsonBudget refuses what is no JSON or too much of it', () => {
  const loop: unknown[] = [];
  loop.push(loop);
  // Two bytes go to the quotes, and each of these letters takes three.
  const full = '가'.repeat(174_762);
  expect(failureOf(() => assertJsonBudget(full))).toBeUndefined();
  expect(failureOf(() => assertJsonBudget(`${full}a`))).toMatchObject({
    code: 'PAYLOAD_TOO_LARGE',
    paths: ['$'],
  });
  expect(failureOf(() => assertJsonBudget(loop))).toMatchObject({ code: 'INPUT_INVALID', paths: ['$'] });
  expect(failureOf(() => assertJsonBudget(undefined))).toMatchObject({ code: 'INPUT_INVALID', paths: ['$'] });
});

it('parseContract names the first fields that do not fit', () => {
  const List = z.strictObject({ apks: z.array(z.strictObject({ name: z.string() })) });
  const apks = Array(25).fill({ name: 1 });
  const { code, paths } = failureOf(() => parseContract(List, { apks })) as { code: string; paths: string[] };
  expect(code).toBe('AI_SCHEMA_INVALID');
  expect(paths).toHaveLength(20);
  expect(paths[0]).toBe('apks.0.name');
  expect(failureOf(() => parseContract(List, 5))).toMatchObject({ paths: ['$'] });
});

it('assertSafeText allows line breaks and counts as JavaScript does', () => {
  const check = (text: string, longest = 10) => failureOf(() => assertSafeText(text, longest, 'text'));
  expect(['a\tb\r\n', '\u007f', '😀'].map((text) => check(text))).toEqual([undefined, undefined, undefined]);
  expect(check('😀', 1)).toMatchObject({ code: 'AI_SCHEMA_INVALID', paths: ['text'] });
  expect(['a\u000bb', '\u0000', '  '].filter((text) => !check(text))).toEqual([]);
});

describe('validateInteractionAnswer', () => {
  const answer = {
    expectedRunVersion: 1,
    interactionVersion: 1,
    action: 'SKIP',
    answer: null,
    idempotencyKey: 'key',
  };
  const check = (text: string | null) =>
    failureOf(() => validateInteractionAnswer({ ...answer, answer: text }));

  it('lets plain answers pass', () => {
    expect(check(null)).toBeUndefined();
    expect(check('a'.repeat(1000))).toBeUndefined();
  });

  it('keeps secrets and addresses on this computer', () => {
    const refusal = { code: 'PRIVACY_BLOCKED', paths: ['answer'] };
    expect(check('my Password is x')).toMatchObject(refusal);
    expect(check('write to me@shop.example')).toMatchObject(refusal);
    expect(check(`password${'a'.repeat(1000)}`)).toMatchObject({ code: 'AI_SCHEMA_INVALID' });
  });
});
