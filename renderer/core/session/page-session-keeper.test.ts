import { beforeEach, expect, test, vi } from 'vitest';
import type { DesktopBridge } from '../../../shared/contracts/channels/desktop-bridge.ts';
import { getRequestEpoch } from '../transport/request-epoch.ts';
import { initialSessionState, PageSessionKeeper } from './page-session-keeper.ts';

const server = 'https://qa.example';
const user = (userId: string) => ({ userId, email: `${userId}@qa.example`, name: userId, expiresAt: '' });
const mina = user('mina');

let state = initialSessionState;
const onBoundary = vi.fn();
const bridge = {
  getSession: vi.fn<DesktopBridge['getSession']>(),
  getServerUrl: vi.fn<DesktopBridge['getServerUrl']>(),
  setServerUrl: vi.fn<DesktopBridge['setServerUrl']>(),
  startLogin: vi.fn<DesktopBridge['startLogin']>(),
  logout: vi.fn<DesktopBridge['logout']>(),
};
let keeper: PageSessionKeeper;

beforeEach(() => {
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('desktopBridge', bridge);
  bridge.getSession.mockResolvedValue(null);
  bridge.getServerUrl.mockResolvedValue(server);
  localStorage.clear();
  state = initialSessionState;
  keeper = new PageSessionKeeper({ onBoundary, onChange: (changed) => (state = changed) });
});

test('crosses the boundary only when user or server change', async () => {
  bridge.getSession.mockResolvedValue(mina);
  await keeper.restoreDesktopSession();
  const epoch = getRequestEpoch();
  await keeper.restoreDesktopSession();
  expect(state).toMatchObject({ session: mina, serverUrl: server, isKnown: true });
  expect(onBoundary).toHaveBeenCalledOnce();
  expect(getRequestEpoch()).toBe(epoch);

  localStorage.setItem('vostrel:desktop:last-project:mina', 'p1');
  localStorage.setItem('vostrel-language', 'ja');
  bridge.getSession.mockResolvedValue(user('jun'));
  await keeper.restoreDesktopSession();
  expect(onBoundary).toHaveBeenCalledTimes(2);
  expect(getRequestEpoch()).toBe(epoch + 1);
  expect(Object.keys(localStorage)).toEqual(['vostrel-language']);
});

test('does not let an older answer undo a sign-in', async () => {
  const { promise: oldAnswer, resolve: answer } = Promise.withResolvers<null>();
  bridge.getSession.mockReturnValue(oldAnswer);
  bridge.startLogin.mockResolvedValue(mina);
  const read = keeper.restoreDesktopSession();
  await keeper.startDesktopLogin();
  answer(null);
  await read;
  expect(state).toMatchObject({ session: mina, isLoginPending: false, feedback: null });
});

test('takes the first answer although the window has asked again, and none that comes after a later one', async () => {
  const answers = [1, 2, 3].map(() => Promise.withResolvers<typeof mina | null>());
  for (const { promise } of answers) bridge.getSession.mockReturnValueOnce(promise);
  const [first, second, third] = answers.map(() => keeper.restoreDesktopSession());
  answers[0]?.resolve(null);
  await first;
  expect(state).toMatchObject({ session: null, isKnown: true });
  answers[2]?.resolve(mina);
  await third;
  answers[1]?.resolve(null);
  await second;
  expect(state.session).toEqual(mina);
});

test('learns the server although the first look for a session reports its end', async () => {
  bridge.getSession.mockImplementationOnce(async () => {
    keeper.expireDesktopSession();
    return null;
  });
  await keeper.restoreDesktopSession();
  await vi.waitFor(() => expect(state).toMatchObject({ serverUrl: server, isKnown: true, feedback: null }));
});

test('signs in to the server of the main process also after a session could not be verified', async () => {
  bridge.getSession.mockRejectedValue(new Error('Desktop session verification unavailable'));
  await keeper.restoreDesktopSession();
  expect(state).toMatchObject({ session: null, isKnown: true, feedback: 'serviceUnreachable' });
  bridge.startLogin.mockRejectedValue(new Error('Error invoking remote method: DESKTOP_LOGIN_CANCELLED'));
  await keeper.startDesktopLogin();
  expect(bridge.setServerUrl).toHaveBeenCalledWith(server);
  expect(state).toMatchObject({ isLoginPending: false, feedback: 'loginCancelled' });
});

test('says why the login gate is back', async () => {
  bridge.getSession.mockResolvedValue(mina);
  await keeper.restoreDesktopSession();
  keeper.expireDesktopSession();
  keeper.expireDesktopSession();
  expect(state).toMatchObject({ session: null, feedback: 'sessionExpired' });
  expect(onBoundary).toHaveBeenCalledTimes(2);
});

test('shows the gate at once when somebody signs out, and tells in the end what failed', async () => {
  bridge.getSession.mockResolvedValueOnce(mina);
  await keeper.restoreDesktopSession();
  const answer = Promise.withResolvers<void>();
  bridge.logout.mockReturnValue(answer.promise);
  const signOut = keeper.signOutDesktop();
  expect(state).toMatchObject({ session: null, feedback: null });

  bridge.startLogin.mockResolvedValue(user('jun'));
  await keeper.startDesktopLogin();
  expect(state.session).toMatchObject({ userId: 'jun' });
  answer.reject(new Error('Local session cleared; server revocation was not confirmed'));
  await signOut;
  expect(state).toMatchObject({ session: { userId: 'jun' }, feedback: 'cleanupFailed' });
});
