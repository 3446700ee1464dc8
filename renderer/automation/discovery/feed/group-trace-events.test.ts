import { expect, test } from 'vitest';
import type { AiTraceEvent } from '../../../../shared/contracts/discovery/ai-trace.ts';
import { groupTraceEvents } from './group-trace-events.ts';

/** Written as "sequence kind attempt", all about one request unless another is named. */
function event(text: string, requestRef = 'r1', retrying = true): AiTraceEvent {
  const [sequence, kind, attempt] = text.split(' ');
  const payload = {
    kind,
    requestRef,
    purpose: 'DECISION',
    selectedModel: 'm',
    attempt: Number(attempt),
    retrying,
  };
  return { eventId: text, sequence: Number(sequence), executionEpoch: 1, payload } as AiTraceEvent;
}

test('a request and its repetitions are one entry, its answer and its last failure entries of their own', () => {
  const repeated = [event('4 REQUEST 2'), event('3 ERROR 1'), event('5 REQUEST 2'), event('2 REQUEST 1')];
  const others = [event('6 RESPONSE 2'), event('7 ERROR 2', 'r1', false), event('1 ERROR 1', 'r2')];
  const entries = groupTraceEvents([...repeated, ...others]);
  expect(entries.map(({ event: { sequence } }) => sequence)).toEqual([1, 2, 6, 7]);
  expect(entries[1]).toMatchObject({
    retryCount: 1,
    requests: [{ sequence: 2 }, { sequence: 4 }],
    retryErrors: [{ sequence: 3 }],
  });
});
