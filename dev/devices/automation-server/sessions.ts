import { randomUUID } from 'node:crypto';
import { AppPage } from './app-page.ts';
import { ServerRefusal } from './server-refusal.ts';

type Capabilities = Record<string, unknown>;
type Session = {
  id: string;
  capabilities: Capabilities;
  app: AppPage;
  assertReached: () => Promise<unknown>;
};

/** Fails when an Android phone is not connected or lacks the app. */
export type AssertInstalled = (deviceId: string, appId: string) => Promise<unknown>;

const sampleApp = 'example.dalmuri.app';

/** The sessions on all phones. Their apps go on when a session ends. */
export class Sessions {
  readonly #assertInstalled: AssertInstalled;
  readonly #sessions = new Map<string, Session>();
  readonly #apps = new Map<string, AppPage>();

  constructor(assertInstalled: AssertInstalled) {
    this.#assertInstalled = assertInstalled;
  }

  list(): Pick<Session, 'id' | 'capabilities'>[] {
    return [...this.#sessions.values()].map(({ id, capabilities }) => ({ id, capabilities }));
  }

  /** Answers the capabilities without their prefix, as the server does. */
  async start(wanted: Capabilities): Promise<{ sessionId: string; capabilities: Capabilities }> {
    const capabilities = Object.fromEntries(
      Object.entries(wanted).map(([name, value]) => [name.replace('appium:', ''), value]),
    );
    const { platformName, udid, appPackage, bundleId, noReset, forceAppLaunch } = capabilities;
    if ((appPackage ?? bundleId) !== sampleApp) throw new ServerRefusal(500, 'session not created');
    const platform = platformName === 'iOS' ? 'ios' : 'android';
    const assertReached = async () =>
      platform === 'android' && (await this.#assertInstalled(String(udid), sampleApp));
    await assertReached();

    const phone = `${platform} ${udid}`;
    const running = this.#apps.get(phone);
    const app = running ?? (await AppPage.open(platform, sampleApp));
    this.#apps.set(phone, app);
    if (running && (!noReset || forceAppLaunch)) await app.restart();
    const id = randomUUID();
    this.#sessions.set(id, { id, capabilities, app, assertReached });
    return { sessionId: id, capabilities };
  }

  async reach(id: string): Promise<Session> {
    const session = this.#sessions.get(id);
    if (!session) throw new ServerRefusal(404, 'invalid session id');
    await session.assertReached();
    return session;
  }

  /** A session whose phone is gone cannot be ended, and is forgotten all the same. */
  async end(id: string): Promise<void> {
    await this.reach(id).finally(() => this.#sessions.delete(id));
  }
}
