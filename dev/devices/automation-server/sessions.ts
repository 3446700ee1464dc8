import { randomUUID } from 'node:crypto';
import type { DrivenPhone } from '../screen/driven-phone.ts';
import type { Capabilities, DrivenPhones } from '../screen/driven-phones.ts';
import { ServerRefusal } from '../screen/server-refusal.ts';

type Session = {
  id: string;
  created: number;
  capabilities: Capabilities;
  phone: DrivenPhone;
  ending: AbortController;
};

/** The sessions on all phones. */
export class Sessions {
  readonly #phones: DrivenPhones;
  readonly #sessions = new Map<string, Session>();

  constructor(phones: DrivenPhones) {
    this.#phones = phones;
  }

  list(): Pick<Session, 'id' | 'created' | 'capabilities'>[] {
    return [...this.#sessions.values()].map(({ id, created, capabilities }) => ({
      id,
      created,
      capabilities,
    }));
  }

  /** Answers the capabilities without their prefix, as the server does. */
  async start(wanted: Record<string, unknown>): Promise<{ sessionId: string; capabilities: Capabilities }> {
    const capabilities = Object.fromEntries(
      Object.entries(wanted).map(([name, value]) => [name.replace('appium:', ''), value]),
    );
    const phone = await this.#phones.beginSession({ ...capabilities, settings: settingsOf(capabilities) });
    const id = randomUUID();
    this.#sessions.set(id, { id, created: Date.now(), capabilities, phone, ending: new AbortController() });
    return { sessionId: id, capabilities };
  }

  reach(id: string): Session {
    const session = this.#sessions.get(id);
    if (!session) throw new ServerRefusal(404, 'invalid session id');
    return session;
  }

  /** A session whose phone is gone cannot be ended, and is forgotten all the same. */
  async end(id: string): Promise<void> {
    const { phone, ending } = this.reach(id);
    ending.abort();
    await phone.endSession().finally(() => this.#sessions.delete(id));
  }
}

/** They are given all together, or each by itself as `settings[name]`. */
function settingsOf({ settings, ...others }: Capabilities): Record<string, unknown> {
  const single = Object.entries(others).flatMap(([name, value]) => {
    const [, setting] = /^settings\[(\S+)\]$/.exec(name) ?? [];
    return setting ? [[setting, value]] : [];
  });
  return { ...settings, ...Object.fromEntries(single) };
}
