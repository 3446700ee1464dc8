/*
 * Checks which entry of a group of diagnostics is picked to stand for it, and to which category a
 * single entry belongs. Both tables build their entries with `entry`, so a row names just the
 * values that matter.
 */
import { expect, test } from 'vitest';
import type { DiscoveryDiagnostic } from '../../../../shared/contracts/discovery/discovery-diagnostic.ts';
import { pickDiagnosticEvent } from '../../../../shared/contracts/discovery/pick-diagnostic-event.ts';
import { diagnosticCategory } from './diagnostics.ts';

/** An entry written as "id kind method", with the request that it belongs to and that request's parent. */
function entry(text: string, requestId = text, parentRequestId?: string) {
  // Missing words fall back to the defaults: '1' gives id 1, kind ERROR and method LOCAL, and
  // `requestId` becomes the whole text.
  const [id, kind = 'ERROR', method = 'LOCAL'] = text.split(' ');
  return {
    id,
    kind,
    method,
    requestId,
    parentRequestId,
    endpoint: '',
    operation: 'EXPLORE',
  } as DiscoveryDiagnostic;
}

// A failed step yields to a failed call inside it, unless a later call succeeded; then the step
// itself is picked. A step that ended with a response yields nothing, despite the failed call.
test.for([
  ['a failed call', ['1 ERROR POST', '2 RESPONSE GET'], '1'],
  ['a failed step with a failed call in it', ['1 ERROR POST', '2 ERROR LOCAL'], '1'],
  ['a failed step whose last call succeeded', ['1 ERROR POST', '2 RESPONSE GET', '3 ERROR LOCAL'], '3'],
  ['calls of a step that came to its end', ['1 ERROR POST', '2 RESPONSE LOCAL'], undefined],
] as const)('%s', ([, entries, id]) => {
  // LOCAL entries share the request id 'step'. The others get an id of their own and 'step' as
  // parent, which makes them calls within that step.
  const calls = entries.map((text) =>
    text.endsWith('LOCAL') ? entry(text, 'step') : entry(text, text, 'step'),
  );
  expect(pickDiagnosticEvent(calls)?.id).toBe(id);
});

// The path can outweigh the operation: reading 'sessions' counts as maintenance, while
// 'session/:id/source' with the same operation is about the device.
test.for([
  ['agents/runs/:id/lease', 'POST', 'SERVER', 'MAINTENANCE'],
  ['sessions', 'GET', 'APPIUM', 'MAINTENANCE'],
  ['session/:id/source', 'GET', 'APPIUM', 'DEVICE'],
  ['ACTION_DISPATCH', 'LOCAL', 'EXPLORE', 'FLOW'],
  ['decisions', 'POST', 'SERVER', 'SERVER'],
] as const)('%s is about %s', ([endpoint, method, operation, category]) => {
  expect(diagnosticCategory({ ...entry('1'), endpoint, method, operation })).toBe(category);
});
