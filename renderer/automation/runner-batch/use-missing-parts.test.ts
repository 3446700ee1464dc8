/*
 * Feeds withRunner a table of missing parts, project targets and named platforms, and compares the
 * whole list it returns.
 */
import { expect, test } from 'vitest';
import type { TestPlatform } from '../../core/data/milestones/milestone-records.ts';
import { type RunPart, withRunner } from './use-missing-parts.ts';

test.for<[missing: RunPart, targets: TestPlatform[], named: string[], led: RunPart[]]>([
  ['scenario', ['WEB', 'ANDROID'], ['WEB'], ['runner']],
  ['scenario', ['WEB', 'ANDROID'], ['ANDROID'], ['scenario']],
  ['scenario', ['WEB', 'ANDROID'], [], ['scenario', 'runner']],
  ['scenario', ['ANDROID'], [], ['scenario']],
  ['target', ['WEB'], [], ['runner']],
  ['target', ['WEB'], ['IOS'], ['runner', 'target']],
  ['target', [], [], ['target', 'runner']],
])(
  'without its %s, in a project with %j, a test case for %j is led to %j',
  ([missing, targets, named, led]) => {
    // Order counts in toEqual: with a missing target, ['WEB'] puts the runner first, while no
    // targets at all put 'target' first.
    expect(withRunner(missing, targets, named)).toEqual(led);
  },
);
