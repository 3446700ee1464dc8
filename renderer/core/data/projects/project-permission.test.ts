import { act, waitFor } from '@testing-library/react';
import { afterAll, expect, test, vi } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { connectPage, emptyProject, openSession } from '../../session/page-session.fixture.tsx';
import { useProjectPermission } from './project-permission.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
afterAll(() => service.stop());
const { data: project } = await control.as('seoyeon', 'POST', '/api/projects', emptyProject());

function openPermission(person: 'seoyeon' | 'emma') {
  const { token, user } = control.signIn(person);
  connectPage({ origin: service.origin, token, check: checkApiRequest });
  const session = openSession({ serverUrl: service.origin, userId: user.id });
  return session.use(() => useProjectPermission(project.id));
}

test('an owner keeps every right without the member list, also offline and beside a failing service', async () => {
  const endMembers = control.fail('GET /api/projects/:id/members', 403, 'api.error.forbidden');
  const permission = openPermission('seoyeon');
  await waitFor(() => expect(permission.current).toMatchObject({ canManage: true, isError: false }));

  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  act(() => void window.dispatchEvent(new Event('offline')));
  expect(permission.current.canWrite).toBe(true);
  onLine.mockRestore();
  act(() => void window.dispatchEvent(new Event('online')));

  const readAgain = () => act(async () => void (await permission.current.project.refetch()));
  const endProject = control.fail('GET /api/projects/:id', 500);
  await readAgain();
  await waitFor(() => expect(permission.current).toMatchObject({ canWrite: true, isError: true }));
  endProject();
  const endAccess = control.fail('GET /api/projects/:id', 403, 'api.error.forbidden');
  await readAgain();
  await waitFor(() => expect(permission.current.rights).toMatchObject({ canWrite: false }));
  endAccess();
  endMembers();
});

test('a member is not told that a right is missing before the member list has said so', async () => {
  await control.as('seoyeon', 'POST', `/api/projects/${project.id}/members`, {
    email: 'emma.lindqvist@dalmuri.example',
    role: 'EDITOR',
  });
  const answer = Promise.withResolvers<void>();
  control.delay('GET /api/projects/:id/members', answer.promise);
  const permission = openPermission('emma');
  await waitFor(() => expect(permission.current.project.isSuccess).toBe(true));
  expect(permission.current).toMatchObject({ rights: undefined, isLoading: true, canWrite: false });
  answer.resolve();
  await waitFor(() => expect(permission.current).toMatchObject({ isLoading: false, canWrite: true }));
});
