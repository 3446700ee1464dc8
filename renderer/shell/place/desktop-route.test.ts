/*
 * Checks the route parser with two tables: routes that must give an exact tab, target and set of
 * fields, and routes that must give null. Every case is parsed for project `p1`, and `path` adds
 * that project's prefix.
 */
import { expect, test } from 'vitest';
import { parseDesktopRoute } from './desktop-route.ts';

const path = (rest: string) => `/projects/p1/${rest}`;

// The targets show how much of a route is kept: `automation-runs/w1?x=1` loses its query,
// `workspace/d1?uploadImage=true` keeps it, and `testcase/new?sectionId=s1` keeps no path at all.
// Ids come out decoded while the target stays encoded, as in `t 1` and `t%201`.
test.for([
  ['automation-runs/w1?x=1', { tab: 'milestones', target: path('automation-runs/w1'), webRunId: 'w1' }],
  ['workspace', { tab: 'workspace', target: '' }],
  ['workspace/new', { tab: 'workspace', target: path('workspace/new'), createDesign: true }],
  [
    'workspace/d1?uploadImage=true',
    { tab: 'workspace', target: path('workspace/d1?uploadImage=true'), designId: 'd1', uploadImage: true },
  ],
  ['testcase', { tab: 'cases', target: '' }],
  ['testcase/new?sectionId=s1', { tab: 'cases', target: '', createTestCase: true, sectionId: 's1' }],
  [
    'testcase/ai/generate',
    { tab: 'cases', target: path('testcase/ai/generate'), aiView: 'generate', sectionId: null },
  ],
  ['testcase/t%201', { tab: 'cases', target: path('testcase/t%201'), testCaseId: 't 1' }],
  ['testcase/t1/edit', { tab: 'cases', target: '', editTestCaseId: 't1' }],
  ['milestones/create', { tab: 'milestones', target: path('milestones/create') }],
  [
    'milestones/m1/runners/r1?testcase=t1',
    {
      tab: 'milestones',
      target: path('milestones/m1/runners/r1?testcase=t1'),
      milestoneId: 'm1',
      runnerId: 'r1',
      selectedTestCaseFromQuery: 't1',
    },
  ],
  [
    'milestones/m1/runners/r1/testcases/t1',
    {
      tab: 'milestones',
      target: path('milestones/m1/runners/r1/testcases/t1'),
      milestoneId: 'm1',
      runnerId: 'r1',
      runnerTestCaseId: 't1',
    },
  ],
  [
    'milestones/m1/test-plans/l1',
    { tab: 'milestones', target: path('milestones/m1/test-plans/l1'), milestoneId: 'm1', testPlanId: 'l1' },
  ],
  ['snapshots/n1', { tab: 'snapshots', target: path('snapshots/n1') }],
  [
    'snapshots/n1?testCaseId=t1',
    { tab: 'snapshots', target: path('snapshots/n1'), selectedTestCaseFromQuery: 't1' },
  ],
  [
    'snapshots/n1/testcases/t1',
    {
      tab: 'snapshots',
      target: path('snapshots/n1/testcases/t1'),
      snapshotId: 'n1',
      snapshotTestCaseId: 't1',
    },
  ],
  ['setting?menu=billing', { tab: 'settings', target: '' }],
] as const)('shows %s', ([route, shown]) => {
  // `toEqual` ignores undefined fields but not null ones, so the case without a section has to
  // list `sectionId: null`.
  expect(parseDesktopRoute(path(route), 'p1')).toEqual(shown);
});

// A trailing slash leaves an empty segment, `%2F` and `%5C` decode to separators, and `%zz` cannot
// be decoded. `../p2/workspace` resolves into project `p2`. A second slash or a backslash at the
// start makes the URL parser read a host, so the origin differs; a route without a leading slash
// is refused before it is parsed.
test.for([
  path('workspace/'),
  path('workspace#top'),
  path('testcase/ai'),
  path('milestones/m1/reports'),
  path('workspace/a%2Fb'),
  path('workspace/a%5Cb'),
  path('workspace/%zz'),
  path('../p2/workspace'),
  '/projects/p2/workspace',
  `/${path('workspace')}`,
  `/\\elsewhere.example${path('workspace')}`,
  `https://elsewhere.example${path('workspace')}`,
  'projects/p1/workspace',
  '',
])('refuses %s', (route) => {
  expect(parseDesktopRoute(route, 'p1')).toBeNull();
});
