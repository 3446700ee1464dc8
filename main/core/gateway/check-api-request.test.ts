import { expect, test } from 'vitest';
import type { ApiMethod, ApiProxyRequest } from '../../../shared/contracts/channels/api-proxy.ts';
import { apiRouteTimeoutMs } from '../http/api-route-timeout.ts';
import { checkApiRequest } from './check-api-request.ts';

const server = 'https://app.vostrel.example';

const allowed: [ApiMethod, ...string[]][] = [
  ['GET', '/api/testcases?projectId=p1&tag=a&tag=b&search=', '/api/projects/%61bc', '/api/testcases/t1/code'],
  ['GET', '/api/file?key=a%2Fb.png&delivery=url', '/api/file?key=a&delivery=url&variant=thumb'],
  ['POST', '/api/projects/p/automation-runs/r/cancel', '/api/file/upload-sessions/u1/complete'],
  ['POST', '/api/projects/p/ai-credit-estimates', '/api/testcases/t1/code', '/api/designs/bulk-delete'],
  ['PATCH', '/api/projects/p/web-execution-setup/environments/e'],
  ['DELETE', '/api/file?key=a', '/api/designs/bulk-images'],
];

const refused: [ApiMethod, ...string[]][] = [
  // Another server, or none.
  ['GET', `${server}/api/projects`, '//evil.example/api/projects', 'https://evil.example/api/projects'],
  ['GET', '/\\evil.example/api/projects', 'api/projects', '', '//', 'http://[/api/projects'],
  // Another spelling of a path.
  [
    'GET',
    '/api/projects/',
    '/api//projects',
    '/api/projects#a',
    '/api/projects#',
    '/api/projects?',
    '/API/projects',
  ],
  [
    'GET',
    '/api/projects/../users/me',
    '/api/projects/%2e%2e/users/me',
    '/api/projects/.',
    '/api/projects/a;b',
  ],
  [
    'GET',
    '/api/projects/a b',
    '/api/projects/é',
    '/api/projects/%C3%A9',
    '/api/projects/%',
    '/api/projects/%00',
  ],
  [
    'GET',
    '/api/projects%2Fp',
    '/api/projects/p%2fmembers',
    '/api/projects/p%5Cmembers',
    '/api/projects/p%252Fmembers',
  ],
  ['GET', '/api/projects\t', '/api/projects\n', ' /api/projects', `/api/projects/${'p'.repeat(201)}`],
  // Routes that pages have no business with.
  ['GET', '/api/mobile-automation/auth/desktop-session', '/api/mobile-automation/%61uth/desktop-session'],
  [
    'GET',
    '/api/designs/bulk-delete',
    '/api/designs/bulk-images',
    '/api/testcases/reorder',
    '/api/projects/p/billing',
  ],
  [
    'POST',
    '/api/projects/p/automation-runs',
    '/api/projects/p/automation-runs/r/claim',
    '/api/projects/p/slack-test',
  ],
  ['POST', '/api/projects/p/automation-runs/r/events', '/api/projects/p/web-local-targets'],
  ['POST', '/api/projects/p/app-discovery/runs/r', '/api/projects/p/app-discovery/runs/r/results'],
  // Files by their key alone.
  ['GET', '/api/file', '/api/file?key=a', '/api/file?key=&delivery=url', '/api/file?key=a&delivery=body'],
  ['GET', '/api/file?key=a&key=b&delivery=url', '/api/file?key=a&delivery=url&variant=full'],
  ['DELETE', '/api/file', '/api/file?key=a&key=b', '/api/file?key=a&force=1'],
];

test('pages reach what the table lists, in one spelling', () => {
  for (const [method, ...paths] of allowed) {
    for (const path of paths) expect(() => checkApiRequest({ path, method }, server), path).not.toThrow();
  }
  for (const [method, ...paths] of refused) {
    for (const path of paths) {
      expect(() => checkApiRequest({ path, method }, server), `${method} ${path}`).toThrow(
        'API path is outside the desktop workspace',
      );
    }
  }
  for (const request of [null, {}, { path: 1 }, { path: `/api/projects?a=${'a'.repeat(4000)}` }]) {
    expect(() => checkApiRequest(request as ApiProxyRequest, server)).toThrow('Invalid API path');
  }
});

test('bytes come from the body of an evidence file alone', () => {
  const path = '/api/mobile-automation/artifacts/a1/download?delivery=body';
  const request: ApiProxyRequest = { path, responseType: 'arraybuffer' };
  expect(checkApiRequest(request, server)).toMatchObject({ isBinary: true });
  const others = [{ path: '/api/projects' }, { path: path.replace('body', 'url') }, { body: {} }];
  for (const other of others) {
    expect(() => checkApiRequest({ ...request, ...other }, server)).toThrow('protected evidence body route');
  }
});

test('slow routes get the time that their pages wait', () => {
  const times: [ApiMethod, string, number][] = [
    ['POST', '/api/projects/p/ai-testcase-drafts', 130_000],
    ['GET', '/api/projects/p/ai-testcase-drafts', 30_000],
    ['POST', '/api/projects/p/ai-testcase-drafts/apply', 30_000],
    ['POST', '/api/projects/p/ai-testcase-analysis/map-scenes/apply', 30_000],
    ['GET', '/api/projects/p/ai-testcase-analysis', 10_000],
    ['POST', '/api/projects/p/ai-design-connections', 130_000],
    ['GET', '/api/projects/p/export', 300_000],
    ['POST', '/api/projects/p/app-discovery/model-probes', 60_000],
    ['GET', '/api/projects/p/app-discovery/models', 20_000],
  ];
  expect(times.map(([method, path]) => [method, path, apiRouteTimeoutMs(path, method)])).toEqual(times);
});
