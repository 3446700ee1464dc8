import { waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../dev/service/service.ts';
import { checkApiRequest } from '../../../main/core/gateway/check-api-request.ts';
import { connectPage, openSession } from '../session/page-session.fixture.tsx';
import { useProjectMembers } from './projects/project-members.ts';
import { useDesktopProjectNavigation } from './projects/project-navigation.ts';
import { useTestCase } from './test-cases/test-cases.ts';
import { useMilestoneRecords } from './test-records/test-records.ts';

const service = await startService({ sample: 'empty' });
connectPage({
  origin: service.origin,
  token: service.control.signIn('seoyeon').token,
  check: checkApiRequest,
});
afterAll(() => service.stop());

const pagination = { page: 1, totalPages: 1, hasNext: false };
const readProjects = () => useDesktopProjectNavigation(true);

test.each([
  ['GET /api/projects', { data: [{ id: 'p' }], pagination }, readProjects],
  ['GET /api/projects/:id/members', { message: 'Later' }, () => useProjectMembers('p')],
  ['GET /api/testcases/:id', { id: 't', title: 'Seat' }, () => useTestCase('t', 'p')],
])('%s with a reply that no screen could show fails like any other request', async (route, data, read) => {
  service.control.answer(route, JSON.stringify({ code: 200, data }), { type: 'application/json' });
  const reading = openSession().use<{ isFetching: boolean }>(read);
  await waitFor(() => expect(reading.current.isFetching).toBe(false));
  expect(reading.current).toMatchObject({ isError: true, data: undefined });
});

test.each([
  [
    'GET /api/projects',
    { data: [{ id: 'p', title: 'Night train' }], pagination },
    readProjects,
    [{ title: 'Night train' }],
  ],
  [
    'GET /api/projects/:id/members',
    [{ id: 'm', userId: 'u', role: 'MEMBER', user: { name: null, email: 'u@vostrel.test' } }],
    () => useProjectMembers('p'),
    [{ user: { name: 'u@vostrel.test' } }],
  ],
  [
    'GET /api/milestone-testcase-records',
    { data: [{ id: 'r', status: 'PENDING', testCase: null }], pagination },
    () => useMilestoneRecords({ projectId: 'p', testRunnerId: 'r' }),
    { data: [{ id: 'r', testCase: undefined }] },
  ],
])('%s without a field that screens can do without is shown', async (route, data, read, shown) => {
  service.control.answer(route, JSON.stringify({ code: 200, data }), { type: 'application/json' });
  const reading = openSession().use<{ data: unknown }>(read);
  await waitFor(() => expect(reading.current.data).toMatchObject(shown));
});
