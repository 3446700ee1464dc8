import type { DesktopBridge } from '../../../shared/contracts/channels/desktop-bridge.ts';
import type { DesktopSession } from '../../../shared/contracts/channels/desktop-session.ts';
import {
  keychainUnavailable,
  loginCancelled,
  loginTimedOut,
  sessionUnverified,
} from '../../../shared/contracts/channels/session-failures.ts';
import { product } from '../../../shared/product.ts';
import { getDesktopBridge, hasDesktopBridge } from '../transport/get-desktop-bridge.ts';
import { advanceRequestEpoch } from '../transport/request-epoch.ts';
import { forgetHalfTyped } from './half-typed.ts';
import { forgetKeptWork, keepUnsavedWork } from './kept-work.ts';
import { setWorkOwner } from './open-work.ts';
import { clearPersistedDesktopState } from './persisted-desktop-state.ts';

export type SessionFeedback =
  | 'loginCancelled'
  | 'loginTimedOut'
  | 'keyringMissing'
  | 'folderReadOnly'
  | 'loginFailed'
  | 'sessionExpired'
  | 'serviceUnreachable'
  | 'cleanupFailed'
  | 'cleaned';

export type SessionState = {
  session: DesktopSession | null;
  serverUrl: string;
  /** False until the main process was first asked who is signed in. */
  isKnown: boolean;
  isLoginPending: boolean;
  /** Shown as the text `desktopAgent.<feedback>`. */
  feedback: SessionFeedback | null;
};

export const initialSessionState: SessionState = {
  session: null,
  serverUrl: product.defaultServerOrigin,
  isKnown: false,
  isLoginPending: false,
  feedback: null,
};

const askMainProcess = (bridge: DesktopBridge) =>
  Promise.allSettled([bridge.getSession(), bridge.getServerUrl()]);

let firstAnswer: ReturnType<typeof askMainProcess> | undefined;

/** Asks who is signed in before the page can show anything, so that it needn't begin with a question. */
export function askEarly(): void {
  if (hasDesktopBridge()) firstAnswer = askMainProcess(getDesktopBridge());
}

type Hooks = {
  onChange: (state: SessionState) => void;
  /** Called whenever another pair of user and server takes over, before anything of it is shown. */
  onBoundary: () => void;
};

/** Knows who is signed in and to which server, and drops what belonged to the pair before. */
export class PageSessionKeeper {
  #state = initialSessionState;
  #hooks: Hooks;
  #appliedPair: string | undefined;
  /** Numbers each question who is signed in, and each change of that. */
  #lastTurn = 0;
  /** The latest turn that said who is signed in: what was asked before is outdated. */
  #decidedTurn = 0;
  #isChangingLogin = false;

  constructor(hooks: Hooks) {
    this.#hooks = hooks;
  }

  /** Asks the main process who is signed in. */
  restoreDesktopSession = async (): Promise<void> => {
    if (this.#isChangingLogin) return;
    this.#lastTurn += 1;
    const turn = this.#lastTurn;
    const { session, serverUrl, isReached } = await this.#readSession(getDesktopBridge());
    // A later question doesn't make this answer wait: the window asks again whenever it gets the focus.
    if (turn < this.#decidedTurn) return;
    this.#decidedTurn = turn;
    this.#apply(session, serverUrl);
    this.#showReach(isReached);
    this.#change({ isKnown: true });
  };

  startDesktopLogin = async (): Promise<void> => {
    const { serverUrl } = this.#state;
    await this.#changeLogin(async (bridge) => {
      this.#change({ isLoginPending: true });
      try {
        await bridge.setServerUrl(serverUrl);
        this.#apply(await bridge.startLogin(), serverUrl);
      } catch (error) {
        console.error('Login flow error:', error);
        this.#change({ feedback: loginFeedback(error) });
      }
      this.#change({ isLoginPending: false });
    });
  };

  /** Only asks the main process to give up; the pending `startDesktopLogin` then ends by itself. */
  cancelDesktopLogin = async (): Promise<void> => {
    try {
      await getDesktopBridge().cancelLogin();
    } catch {
      this.#change({ feedback: 'loginFailed' });
    }
  };

  /** The gate shows at once, as the server may be slow to revoke the session. */
  signOutDesktop = async (): Promise<void> => {
    const bridge = this.#beginChange();
    if (!bridge) return;
    const signOut = bridge.logout();
    this.#apply(null, this.#state.serverUrl);
    this.#isChangingLogin = false;
    try {
      await signOut;
    } catch (error) {
      console.error('Logout error:', error);
      this.#change({ feedback: 'cleanupFailed' });
    }
  };

  cleanDesktopLocalData = async (): Promise<void> => {
    await this.#changeLogin(async (bridge) => {
      try {
        await bridge.cleanLocalData();
        forgetKeptWork();
        forgetHalfTyped();
        this.#change({ feedback: 'cleaned' });
      } catch (error) {
        console.error('Clean local data error:', error);
        this.#change({ feedback: 'cleanupFailed' });
      }
      // The session may be gone even after a failure, so ask the main process what it holds now.
      const { session, serverUrl } = await this.#readSession(bridge);
      this.#apply(session, serverUrl);
    });
  };

  dismissFeedback = (): void => this.#change({ feedback: null });

  /** The service or the main process no longer accepts the session. */
  expireDesktopSession = (): void => {
    clearPersistedDesktopState();
    if (this.#appliedPair === undefined) {
      // Reported during the very first look, when the server to sign in to isn't known yet.
      void this.restoreDesktopSession();
      return;
    }
    const wasSignedIn = this.#state.session !== null;
    this.#outdateAnswers();
    this.#apply(null, this.#state.serverUrl);
    this.#change({ isKnown: true });
    if (wasSignedIn && !this.#isChangingLogin) this.#change({ feedback: 'sessionExpired' });
  };

  /** Runs one sign-in, sign-out or clean at a time, during which nothing else decides who is signed in. */
  async #changeLogin(change: (bridge: DesktopBridge) => Promise<void>): Promise<void> {
    const bridge = this.#beginChange();
    if (!bridge) return;
    try {
      await change(bridge);
    } finally {
      this.#isChangingLogin = false;
    }
  }

  #beginChange(): DesktopBridge | undefined {
    if (this.#isChangingLogin) return undefined;
    this.#isChangingLogin = true;
    this.#outdateAnswers();
    this.#change({ feedback: null });
    return getDesktopBridge();
  }

  #outdateAnswers(): void {
    this.#lastTurn += 1;
    this.#decidedTurn = this.#lastTurn;
  }

  async #readSession(bridge: DesktopBridge) {
    // The origin is worth knowing even while the session cannot be verified: a sign-in goes there.
    const answer = firstAnswer ?? askMainProcess(bridge);
    firstAnswer = undefined;
    const [session, serverUrl] = await answer;
    const known = this.#state;
    const isReached = session.status === 'fulfilled';
    if (serverUrl.status === 'rejected') {
      return { session: known.session, serverUrl: known.serverUrl, isReached };
    }
    return {
      isReached,
      session: session.status === 'fulfilled' ? session.value : known.session,
      serverUrl: serverUrl.value,
    };
  }

  /** The gate also shows to a signed-in user while the service can't be reached, and has to say why. */
  #showReach(isReached: boolean): void {
    const { feedback, session } = this.#state;
    if (!isReached && !session) this.#change({ feedback: 'serviceUnreachable' });
    if (isReached && feedback === 'serviceUnreachable') this.#change({ feedback: null });
  }

  #apply(session: DesktopSession | null, serverUrl: string): void {
    const pair = JSON.stringify([session?.userId ?? null, serverUrl]);
    if (pair !== this.#appliedPair) {
      this.#appliedPair = pair;
      // Before a sign-out the user was already asked about unsaved text.
      if (this.#state.session && !this.#isChangingLogin) keepUnsavedWork();
      if (session) setWorkOwner(pair);
      if (this.#state.session) clearPersistedDesktopState();
      advanceRequestEpoch();
      this.#hooks.onBoundary();
      // A notice about an earlier attempt doesn't concern the user who has just signed in.
      if (session) this.#change({ feedback: null });
    }
    this.#change({ session, serverUrl });
  }

  #change(change: Partial<SessionState>): void {
    this.#state = { ...this.#state, ...change };
    this.#hooks.onChange(this.#state);
  }
}

function loginFeedback(error: unknown): SessionFeedback {
  const message = String(error);
  if (message.includes(loginCancelled)) return 'loginCancelled';
  if (message.includes(loginTimedOut)) return 'loginTimedOut';
  if (message.includes(sessionUnverified)) return 'serviceUnreachable';
  if (message.includes(keychainUnavailable)) return 'keyringMissing';
  if (/\b(EACCES|EPERM|EROFS)\b/.test(message)) return 'folderReadOnly';
  return 'loginFailed';
}
