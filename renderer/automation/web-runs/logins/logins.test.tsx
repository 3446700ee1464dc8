import { fireEvent, screen, waitFor, within } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs, type MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';
import { serve, showInSession } from '../../scenarios/scripted-service.fixture.tsx';
import { WebCredentialsPanel } from './web-credentials-panel.tsx';
import { WebLocalApprovalsPanel } from './web-local-approvals-panel.tsx';

const text = (key: MessageKey) => catalogs[key].ko;
const site = 'https://qa.example';
const environment = (version = 1): WebEnvironment => {
  const place = { baseUrl: site, allowedOrigins: [site] };
  return { schemaVersion: 1, id: 'e1', version, name: 'QA', kind: 'STAGING', ...place };
};
const signedIn = {
  getSession: async () => ({ userId: 'u1' }),
  getServerUrl: async () => 'https://vostrel.example',
};
const stored = { ok: true, fields: ['username', 'password'] };
const none = { ok: true, fields: [] };
const login = { username: 'qa', password: 'secret' };
const press = (key: MessageKey) => fireEvent.click(screen.getByRole('button', { name: text(key) }));

async function showCredentials(bridge: object, version = 1) {
  serve({}, { ...signedIn, ...bridge });
  const onFieldsChange = vi.fn();
  const panel = (props?: object) => (
    <WebCredentialsPanel
      {...{ projectId: 'p1', recordId: 'r1', environment: environment(version), enabled: true }}
      onFieldsChange={onFieldsChange}
      onBusyChange={() => {}}
      {...props}
    />
  );
  const { show } = showInSession(panel());
  return {
    lastFields: () => onFieldsChange.mock.lastCall?.[0],
    change: (props: object) => show(panel(props)),
  };
}

async function typeLogin({ username, password }: typeof login) {
  const dialog = within(await screen.findByRole('dialog'));
  const type = (name: MessageKey, value: string) =>
    fireEvent.change(dialog.getByLabelText(new RegExp(`^${text(name)}`)), { target: { value } });
  type('webCredentials.username', username);
  type('webCredentials.password', password);
  fireEvent.click(dialog.getByRole('button', { name: text('webCredentials.save') }));
}

test('a login is handed over once and leaves the page, and can be removed', async () => {
  const registerWebCredentials = vi.fn(async () => stored);
  const deleteWebCredentials = async () => none;
  const { lastFields, change } = await showCredentials({
    ...{ listWebCredentials: async () => none, registerWebCredentials, deleteWebCredentials },
  });
  await screen.findByText(text('webCredentials.empty'));
  change({ openRequest: 1 });
  await typeLogin({ ...login, username: 'x'.repeat(1025) });
  await screen.findByText(text('webCredentials.invalid'));
  expect(registerWebCredentials).not.toHaveBeenCalled();

  await typeLogin(login);
  await screen.findByText(text('webCredentials.registered'));
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  expect(document.body.innerHTML).not.toContain(login.password);
  const [[sent] = []] = registerWebCredentials.mock.calls as unknown[][];
  expect(sent).toMatchObject({ values: login, scope: { userId: 'u1', expectedEnvironmentVersion: 1 } });
  expect(lastFields()).toEqual(stored.fields);

  press('webCredentials.remove');
  await screen.findByText(text('webCredentials.empty'));
  expect(lastFields()).toEqual([]);
});

test.for<[MessageKey, unknown]>([
  ['webCredentials.storageUnavailable', { ok: false, messageKey: 'webCredentials.storageUnavailable' }],
  ['webCredentials.failed', { ok: true, fields: ['username'] }],
])('after a save that ends with %s the login has to be read again', async ([message, answer]) => {
  const { lastFields } = await showCredentials({
    listWebCredentials: async () => stored,
    registerWebCredentials: async () => answer,
  });
  await screen.findByText(text('webCredentials.registered'));
  press('webCredentials.manage');
  await typeLogin(login);
  await waitFor(() => expect(screen.getAllByText(text(message))).toHaveLength(2));
  expect(lastFields()).toEqual([]);
  expect(screen.queryByText(text('webCredentials.remove'))).toBeNull();
  fireEvent.click(screen.getByText(text('webCredentials.retry')));
  await screen.findByText(text('webCredentials.registered'));
});

test('a login outlasts a refusal and what others do meanwhile, and is stored with the next press', async () => {
  const answers = [{ ok: false, messageKey: 'webCredentials.busy' }, stored];
  const registerWebCredentials = vi.fn(async () => answers.shift());
  const { change } = await showCredentials({ listWebCredentials: async () => none, registerWebCredentials });
  await screen.findByText(text('webCredentials.empty'));
  press('webCredentials.manage');
  await typeLogin(login);
  await waitFor(() => expect(screen.getAllByText(text('webCredentials.busy'))).toHaveLength(2));
  change({ environment: environment(2), enabled: false });
  change({ environment: environment(2) });
  await screen.findByText(text('webExecution.environmentRecheck'));
  const save = within(screen.getByRole('dialog')).getByRole('button', { name: text('webCredentials.save') });
  await waitFor(() => expect(save.hasAttribute('disabled')).toBe(false));
  fireEvent.click(save);
  await screen.findByText(text('webCredentials.registered'));
  const [, [sent] = []] = registerWebCredentials.mock.calls as unknown[][];
  expect(sent).toMatchObject({ values: login, scope: { expectedEnvironmentVersion: 2 } });
});

test('what is read for an earlier version of the environment is never shown', async () => {
  const answers: ((reply: unknown) => void)[] = [];
  const listWebCredentials = () => new Promise((resolve) => answers.push(resolve));
  const { change } = await showCredentials({ listWebCredentials });
  await waitFor(() => expect(answers).toHaveLength(1));
  change({ environment: environment(2) });
  await waitFor(() => expect(answers).toHaveLength(2));
  answers[1]?.(none);
  answers[0]?.(stored);
  await screen.findByText(text('webCredentials.empty'));
  expect(screen.queryByText(text('webCredentials.registered'))).toBeNull();
});

test('an allowed address is listed and taken back, and a failure can be retried', async () => {
  const approval = { origin: site, addresses: ['10.0.0.1', '::1'], approvedAt: '2026-01-01T00:00:00Z' };
  let entries = [approval];
  const answers: unknown[] = [{ ok: false, messageKey: 'webLocalApproval.storageUnavailable' }];
  serve(
    {},
    {
      ...signedIn,
      listWebLocalApprovals: async () => answers.shift() ?? { ok: true, entries },
      revokeWebLocalApproval: async () => {
        entries = [];
        return { ok: true, entries };
      },
    },
  );
  showInSession(
    <WebLocalApprovalsPanel
      {...{ projectId: 'p1', recordId: 'r1', environment: environment(), enabled: true }}
      onBusyChange={() => {}}
    />,
  );
  await screen.findByText(text('webLocalApproval.storageUnavailable'));
  press('common.retry');
  await screen.findByText('10.0.0.1');
  const revoke = `${text('webLocalApproval.revoke')}: ${site}`;
  await waitFor(() => fireEvent.click(screen.getByRole('button', { name: revoke })));
  await screen.findByText(text('webLocalApproval.empty'));
});
