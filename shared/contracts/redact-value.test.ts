/*
 * Checks what redaction masks, what it leaves alone and exactly where its limits lie.
 */
import { expect, it } from 'vitest';
import { redactStepEvent, redactValue } from './redact-value.ts';
import { MASK } from './secret-masking.ts';

/**
 * Wraps a text in that many lists, so the text itself lies at depth `levels`.
 */
const nested = (levels: number): unknown => (levels === 0 ? 'deep' : [nested(levels - 1)]);

it('masks secrets and leaves the rest in its shape', () => {
  const value = { note: 'hi', password: 'hunter2', card: 1234567812345678, count: 42, list: [null, true] };
  expect(redactValue(value)).toEqual({ ...value, password: MASK, card: MASK });
});

it('masks what is no plain data', () => {
  const loop: Record<string, unknown> = { at: new Date(0), run: () => 1, big: Number.NaN };
  // The record contains itself, which would never end if followed.
  loop.self = loop;
  Object.defineProperty(loop, 'computed', { enumerable: true, get: () => 'secret' });
  const masked = { at: MASK, run: MASK, big: MASK, self: MASK, computed: MASK };
  expect(redactValue(loop)).toEqual(masked);
});

it('bounds how much it looks at', () => {
  // The list itself is the first node, so 2047 items use up the 2048.
  expect(redactValue(Array(3000).fill('a'))).toEqual([...Array(2047).fill('a'), MASK]);
  expect(redactValue(nested(16))).toEqual(nested(16));
  expect(JSON.stringify(redactValue(nested(17)))).toContain(MASK);
  expect(redactValue('a'.repeat(16_385))).toBe(MASK);
  // 15,000 characters each: four make 60,000, and the fifth would exceed 65,536 in total.
  const long = 'a b '.repeat(3750);
  expect(redactValue(Array(5).fill(long))).toEqual([long, long, long, long, MASK]);
});

it('masks the free parts of a step event alone', () => {
  const event = {
    eventId: 'e1',
    attemptId: 'a1',
    stepId: 's1',
    sequence: 0,
    action: 'input',
    verdict: 'FAILED',
    durationMs: 1,
    timestamp: 2,
  } as const;
  expect(redactStepEvent(event)).toEqual(event);
  // `expected: null` has to survive, as only undefined fields are passed over.
  expect(redactStepEvent({ ...event, errorMessage: 'typed hunter2', expected: null }, ['hunter2'])).toEqual({
    ...event,
    errorMessage: `typed ${MASK}`,
    expected: null,
  });
});
