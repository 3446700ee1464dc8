import { MantineProvider } from '@mantine/core';
import { ModalsProvider } from '@mantine/modals';
import { notificationsStore } from '@mantine/notifications';
import { act, fireEvent, renderHook, screen, waitFor } from '@testing-library/react';
import type { PropsWithChildren } from 'react';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { startService } from '../../../dev/service/service.ts';
import { checkApiRequest } from '../../../main/core/gateway/check-api-request.ts';
import { LanguageProvider } from '../../core/language/language-provider.tsx';
import { connectPage, openSession, PageSession } from '../../core/session/page-session.fixture.tsx';
import { type Shell, useShellSetup } from './use-shell.ts';

const service = await startService();
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());
// What the widget kit needs of a browser and the test's page lacks.
vi.stubGlobal('matchMedia', () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
beforeEach(() => localStorage.clear());

const scope = { serverUrl: service.origin, userId: 'usr_seoyeon' };

async function openShell() {
  const { client } = openSession();
  const wrapper = ({ children }: PropsWithChildren) => (
    <PageSession client={client} scope={scope}>
      <MantineProvider env="test">
        <LanguageProvider initialLanguage="ko">
          <ModalsProvider>{children}</ModalsProvider>
        </LanguageProvider>
      </MantineProvider>
    </PageSession>
  );
  const { result } = renderHook(() => useShellSetup(), { wrapper });
  await waitFor(() => expect(result.current.access.canWrite).toBe(true));
  expect(result.current.state.projectId).toBe('prj_dalmuri');
  return result;
}

test('a tool that asks for another project takes the workspace along, after a question when text is at stake', async () => {
  const shell = await openShell();
  act(() => shell.current.openTool('discovery', 'prj_harbour'));
  expect(shell.current.state).toMatchObject({ shellTab: 'discovery', projectId: 'prj_harbour' });

  act(() => shell.current.navigateInWorkspace('/projects/prj_harbour/testcase/new'));
  act(() => shell.current.moves.report({ isFormDirty: true }));
  act(() => shell.current.openTool('execution', 'prj_harbour'));
  expect(shell.current.state).toMatchObject({ shellTab: 'execution', isFormDirty: true });
  act(() => shell.current.openTool('discovery', 'prj_dalmuri'));
  expect(shell.current.state).toMatchObject({ shellTab: 'execution', projectId: 'prj_harbour' });
  fireEvent.click(screen.getByRole('button', { name: '변경사항 버리기' }));
  expect(shell.current.state).toMatchObject({
    shellTab: 'discovery',
    projectId: 'prj_dalmuri',
    form: null,
    isFormDirty: false,
  });
});

test('nobody goes elsewhere while an exploration is being started or stopped', async () => {
  const shell = await openShell();
  act(() => shell.current.selectShellTab('discovery'));
  act(() => shell.current.moves.report({ isInTransition: true }));
  act(() => shell.current.openTab('cases'));
  act(() => shell.current.openTool('discovery', 'prj_harbour'));
  act(() => shell.current.requestOpenSettings());
  expect(shell.current.history.canGoBack).toBe(false);
  expect(shell.current.state).toMatchObject({ shellTab: 'discovery', projectId: 'prj_dalmuri' });
});

test('the way back leads past the editor of a test case that is gone', async () => {
  const shell = await openShell();
  const testCase = control.records.testCases.where({ projectId: 'prj_dalmuri' }).first();
  if (!testCase) throw new Error('The sample has no test case.');
  act(() => shell.current.openTab('cases'));
  await act(() => shell.current.openCaseEditor(testCase.id));
  expect(shell.current.state.form).toMatchObject({ kind: 'case' });
  act(() => shell.current.openTab('milestones'));
  control.records.testCases.remove(testCase);
  act(() => shell.current.history.back());
  await waitFor(() => expect(shell.current.state).toMatchObject({ view: { tab: 'cases' }, form: null }));
  act(() => shell.current.history.back());
  expect(shell.current.state.view.tab).toBe('workspace');
});

test('nothing leads back into the closed editor of a test case that the workspace has opened', async () => {
  const shell = await openShell();
  const { id = '' } = control.records.testCases.where({ projectId: 'prj_dalmuri' }).first() ?? {};
  act(() => shell.current.moves.select({ workspaceCaseId: id }));
  act(() => shell.current.navigateInWorkspace(`/projects/prj_dalmuri/testcase/${id}/edit`));
  await waitFor(() => expect(shell.current.state.form).toMatchObject({ kind: 'case' }));
  act(() => shell.current.closeForm());
  expect(shell.current.state.view).toMatchObject({ tab: 'workspace', workspaceCaseId: id });
  expect(shell.current.history.canGoForward).toBe(false);
  act(() => shell.current.history.back());
  expect(shell.current.state).toMatchObject({
    form: null,
    view: { tab: 'workspace', workspaceCaseId: null },
  });
});

test.for([
  ['opens another test case', ({ moves }: Shell) => moves.select({ caseId: 'other' })],
  ['begins to write', ({ moves }: Shell) => moves.report({ isFormDirty: true })],
] as const)('whoever %s while an editor loads stays there', async ([, goOn]) => {
  const shell = await openShell();
  const { id = '' } = control.records.testCases.where({ projectId: 'prj_dalmuri' }).first() ?? {};
  act(() => shell.current.openTab('cases'));
  const answer = Promise.withResolvers<void>();
  control.delay('GET /api/testcases/:testCaseId', answer.promise, { times: 1 });
  await act(async () => {
    const opening = shell.current.openCaseEditor(id);
    goOn(shell.current);
    answer.resolve();
    await opening;
  });
  expect(shell.current.state.form).toBeNull();
});

test('when a project is refused or deleted, the workspace says so and goes on with another', async () => {
  const shell = await openShell();
  control.fail('GET /api/projects/prj_dalmuri', 403, 'api.error.forbidden');
  act(() => shell.current.access.readState.retry?.());
  await waitFor(() => expect(shell.current.state.projectId).toBe('prj_harbour'));
  expect(shell.current.list.isListed('prj_dalmuri')).toBe(false);

  const confirmation = { confirmationTitle: '港の窓口 Harbour Desk' };
  expect(await control.as('haruto', 'DELETE', '/api/projects/prj_harbour', confirmation)).toMatchObject({
    status: 200,
  });
  act(() => void shell.current.list.refetch());
  await waitFor(() => expect(shell.current.state.projectId).toBe('prj_tablets'));
  const notices = notificationsStore.getState().notifications;
  expect(notices.map(({ title }) => title)).toEqual(['달무리 Dalmuri', '港の窓口 Harbour Desk']);
});
