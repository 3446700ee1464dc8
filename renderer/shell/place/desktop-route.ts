import { z } from 'zod';

/** A place of a project with screens of its own. */
export const WorkspaceTab = z.enum([
  'dashboard',
  'workspace',
  'cases',
  'milestones',
  'snapshots',
  'settings',
]);
export type WorkspaceTab = z.infer<typeof WorkspaceTab>;

/** What a route inside a project stands for. */
export type DesktopRoute = {
  /** The tab that shows it. */
  tab: WorkspaceTab;
  /** The path that the workspace remembers, to show the same screen again; empty for the tab's main screen. */
  target: string;
  webRunId?: string;
  designId?: string;
  createDesign?: true;
  /** The design's image editor is open. */
  uploadImage?: boolean;
  testCaseId?: string;
  editTestCaseId?: string;
  createTestCase?: true;
  aiView?: 'generate' | 'analyze';
  sectionId?: string | null;
  milestoneId?: string;
  runnerId?: string;
  runnerTestCaseId?: string;
  /** A test case to select on the screen. */
  selectedTestCaseFromQuery?: string | null;
  testPlanId?: string;
  snapshotId?: string;
  snapshotTestCaseId?: string;
};

type Kept = 'nothing' | 'path' | 'path and query';
type Fields = Omit<DesktopRoute, 'tab' | 'target'>;
/** Null when a fixed word stands where an id is expected. */
type ReadFields = (query: URLSearchParams, ...ids: string[]) => Fields | null;

const none: ReadFields = () => ({});
const aiPage = (aiView: 'generate' | 'analyze'): ReadFields => {
  return (query) => ({ aiView, sectionId: query.get('sectionId') });
};

/** A star stands for an id. The first pattern that fits counts. */
const grammar: [pattern: string, tab: WorkspaceTab, kept: Kept, read: ReadFields][] = [
  ['automation-runs/*', 'milestones', 'path', (_, webRunId) => ({ webRunId })],
  ['workspace', 'workspace', 'nothing', none],
  ['workspace/new', 'workspace', 'path', () => ({ createDesign: true })],
  [
    'workspace/*',
    'workspace',
    'path and query',
    (query, designId) => ({ designId, uploadImage: query.get('uploadImage') === 'true' }),
  ],
  ['testcase/ai/generate', 'cases', 'path and query', aiPage('generate')],
  ['testcase/ai/analyze', 'cases', 'path and query', aiPage('analyze')],
  ['testcase', 'cases', 'nothing', none],
  [
    'testcase/new',
    'cases',
    'nothing',
    (query) => ({ createTestCase: true, sectionId: query.get('sectionId') }),
  ],
  ['testcase/*', 'cases', 'path and query', (_, testCaseId) => (testCaseId === 'ai' ? null : { testCaseId })],
  ['testcase/*/edit', 'cases', 'nothing', (_, editTestCaseId) => ({ editTestCaseId })],
  [
    'milestones/*/runners/*',
    'milestones',
    'path and query',
    (query, milestoneId, runnerId) => ({
      milestoneId,
      runnerId,
      selectedTestCaseFromQuery: query.get('testcase'),
    }),
  ],
  [
    'milestones/*/runners/*/testcases/*',
    'milestones',
    'path and query',
    (_, milestoneId, runnerId, runnerTestCaseId) => ({ milestoneId, runnerId, runnerTestCaseId }),
  ],
  [
    'milestones/*/test-plans/*',
    'milestones',
    'path',
    (_, milestoneId, testPlanId) => ({ milestoneId, testPlanId }),
  ],
  ['milestones', 'milestones', 'nothing', none],
  ['milestones/create', 'milestones', 'path', none],
  ['milestones/*', 'milestones', 'path', (_, milestoneId) => ({ milestoneId })],
  [
    'snapshots/*/testcases/*',
    'snapshots',
    'path',
    (_, snapshotId, snapshotTestCaseId) => ({ snapshotId, snapshotTestCaseId }),
  ],
  ['snapshots', 'snapshots', 'nothing', none],
  [
    'snapshots/*',
    'snapshots',
    'path',
    (query) => (query.has('testCaseId') ? { selectedTestCaseFromQuery: query.get('testCaseId') } : {}),
  ],
  ['settings', 'settings', 'nothing', none],
  ['setting', 'settings', 'nothing', none],
];

/** Only completes a route to an address that can be parsed; nothing is ever requested from it. */
const placeholderOrigin = 'https://desktop.invalid';

/** Reads a route that a screen asks for; gives null for everything that does not stay inside the project. */
export function parseDesktopRoute(route: string, projectId: string): DesktopRoute | null {
  const url = resolveRoute(route);
  const prefix = `/projects/${projectId}/`;
  if (!url?.pathname.startsWith(prefix)) return null;
  const segments = url.pathname.slice(prefix.length).split('/').map(decodeSegment);
  if (!segments.every((segment) => segment !== null)) return null;

  for (const [pattern, tab, kept, read] of grammar) {
    const ids = matchPattern(pattern, segments);
    if (!ids) continue;
    const targets: Record<Kept, string> = {
      nothing: '',
      path: url.pathname,
      'path and query': url.pathname + url.search,
    };
    const fields = read(url.searchParams, ...ids);
    return fields && { tab, target: targets[kept], ...fields };
  }
  return null;
}

function resolveRoute(route: string): URL | null {
  const url = route.startsWith('/') ? URL.parse(route, placeholderOrigin) : null;
  return url?.origin === placeholderOrigin && url.hash === '' ? url : null;
}

/** An id with an encoded separator could lead to another place than the one that was checked. */
function decodeSegment(segment: string): string | null {
  try {
    const text = decodeURIComponent(segment);
    return text && !/[/\\]/.test(text) ? text : null;
  } catch {
    return null;
  }
}

function matchPattern(pattern: string, segments: string[]): string[] | null {
  const parts = pattern.split('/');
  const fits =
    parts.length === segments.length && parts.every((part, at) => part === '*' || part === segments[at]);
  return fits ? segments.filter((_, at) => parts[at] === '*') : null;
}
