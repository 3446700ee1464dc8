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
const { data: member } = await control.as('seoyeon', 'POST', `/api/projects/${project.id}/members`, {
  email: 'emma.lindqvist@dalmuri.example',
  role: 'VIEWER',
});

function openPermission(person: 'seoyeon' | 'emma') {
  connectPage({ origin: service.origin, token: control.signIn(person).token, check: checkApiRequest });
  return openSession().use(() => useProjectPermission(project.id));
}

test('members may do what their role says', async () => {
  for (const [role, canWrite, canManage] of [
    ['VIEWER', false, false],
    ['EDITOR', true, false],
    ['ADMIN', true, true],
  ] as const) {
    await control.as('seoyeon', 'PATCH', `/api/projects/${project.id}/members/${member.id}`, { role });
    const permission = openPermission('emma');
    await waitFor(() => expect(permission.current.isLoading).toBe(false));
    expect(permission.current, role).toEqual({ canWrite, canManage, isError: false, isLoading: false });
  }
});

test('an owner keeps every right without the member list, but none while offline', async () => {
  const end = control.fail('GET /api/projects/:id/members', 403, 'api.error.forbidden');
  const permission = openPermission('seoyeon');
  await waitFor(() => expect(permission.current).toMatchObject({ canManage: true, isError: false }));

  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  act(() => void window.dispatchEvent(new Event('offline')));
  expect(permission.current).toMatchObject({ canWrite: false, canManage: false });
  onLine.mockRestore();
  act(() => void window.dispatchEvent(new Event('online')));
  expect(permission.current.canWrite).toBe(true);
  end();
});
