import type { ApiMethod } from '../../../shared/contracts/channels/api-proxy.ts';

/** How long the pages wait for the slow routes, which ask a model or answer a whole project at once. */
const slowRoutes: readonly (readonly [method: ApiMethod, pattern: RegExp, timeoutMs: number])[] = [
  ['POST', /^\/api\/projects\/[\w-]{1,200}\/ai-testcase-(drafts|analysis)$/, 130_000],
  ['POST', /^\/api\/projects\/[\w-]{1,200}\/ai-design-connections$/, 130_000],
  ['GET', /^\/api\/projects\/[\w-]{1,200}\/export$/, 300_000],
  ['GET', /^\/api\/projects\/[\w-]{1,200}\/ai-testcase-drafts$/, 30_000],
  ['GET', /^\/api\/testcases\/editor-snapshot$/, 30_000],
  ['GET', /^\/api\/projects\/[\w-]{1,200}\/(mapping|design-graph)-snapshot$/, 30_000],
  ['GET', /^\/api\/projects\/[\w-]{1,200}\/(flow-chart-)?snapshots\/[\w-]{1,200}$/, 30_000],
  ['POST', /^\/api\/projects\/[\w-]{1,200}\/snapshots$/, 30_000],
  [
    'POST',
    /^\/api\/projects\/[\w-]{1,200}\/(ai-testcase-drafts|ai-testcase-analysis\/map-scenes)\/apply$/,
    30_000,
  ],
  ['POST', /^\/api\/mobile-automation\/runs\/[\w-]{1,200}\/failure-analysis$/, 90_000],
  ['POST', /^\/api\/mobile-automation\/scenario-generations$/, 60_000],
  ['POST', /^\/api\/projects\/[^/]+\/(app-discovery\/model-probes|scenario-refresh\/consume)$/, 60_000],
  ['GET', /^\/api\/projects\/[^/]+\/app-discovery\/models$/, 20_000],
];

export function apiRouteTimeoutMs(path: string, method: ApiMethod, isBinary = false): number {
  if (isBinary) return 60_000;
  const slow = slowRoutes.find(([slowMethod, pattern]) => slowMethod === method && pattern.test(path));
  return slow?.[2] ?? 10_000;
}
