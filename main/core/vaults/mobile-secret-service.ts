import {
  MobileSecretDeleteRequest,
  type MobileSecretReply,
  MobileSecretRequest,
  MobileSecretScope,
} from '../../../shared/contracts/mobile-runs/mobile-secrets.ts';
import type { DesktopAuth } from '../auth/desktop-auth.ts';
import { timeLimit } from '../cancellation/cancellation.ts';
import { isUnanswered, sendAgain } from '../http/send-again.ts';
import { DesktopSecretsError } from '../session/access/project-secret-guard.ts';
import type { SecureJsonStore } from '../storage/secure-json-store.ts';
import { MobileSecretStore } from './mobile-secret-store.ts';
import { whileGranted } from './while-granted.ts';

type MobileSecretServiceOptions = {
  auth: Pick<DesktopAuth, 'createMobileSecretAccess'>;
  store: SecureJsonStore;
  /** How long a page waits for the server to tell whether the user may manage the project's secrets. */
  replyTimeoutMs?: number;
};

/** Keeps a project's test secrets on this computer, so that scenarios on the server carry names alone. */
export class MobileSecretService {
  readonly #auth: MobileSecretServiceOptions['auth'];
  readonly #store: MobileSecretStore;
  readonly #replyTimeoutMs: number;

  constructor({ auth, store, replyTimeoutMs = 10_000 }: MobileSecretServiceOptions) {
    this.#auth = auth;
    this.#store = new MobileSecretStore(store);
    this.#replyTimeoutMs = replyTimeoutMs;
  }

  register(secret: MobileSecretRequest): Promise<MobileSecretReply> {
    const { data } = MobileSecretRequest.safeParse(secret);
    return this.#reply(data?.scope, () => {
      this.#store.register(secret);
      return [secret.name];
    });
  }

  list(scope: MobileSecretScope): Promise<MobileSecretReply> {
    return this.#reply(MobileSecretScope.safeParse(scope).data, () => this.#store.list(scope));
  }

  remove(secret: MobileSecretDeleteRequest): Promise<MobileSecretReply> {
    const { data } = MobileSecretDeleteRequest.safeParse(secret);
    return this.#reply(data?.scope, () => {
      this.#store.remove(secret);
      return [];
    });
  }

  /** For the automation itself: the value, or nothing when no such secret is stored. A refusal is a failure here. */
  async resolve(scope: MobileSecretScope, name: string, signal: AbortSignal): Promise<string | undefined> {
    const { data: secret } = MobileSecretDeleteRequest.safeParse({ scope, name });
    if (!secret) throw new DesktopSecretsError('desktopSecrets.invalid');
    const read = () => this.#authorized(scope, signal, () => this.#store.resolve(secret));
    return sendAgain(signal, read, isWithoutAnswer);
  }

  clear(): void {
    this.#store.clear();
  }

  async #authorized<Result>(
    scope: MobileSecretScope,
    signal: AbortSignal,
    action: () => Result,
  ): Promise<Result> {
    return whileGranted(this.#auth.createMobileSecretAccess(scope, signal), signal, action);
  }

  async #reply(scope: MobileSecretScope | undefined, action: () => string[]): Promise<MobileSecretReply> {
    if (!scope) return { ok: false, messageKey: 'desktopSecrets.invalid' };
    try {
      return { ok: true, names: await this.#authorized(scope, timeLimit(this.#replyTimeoutMs), action) };
    } catch (error) {
      const isKnown = error instanceof DesktopSecretsError;
      return { ok: false, messageKey: isKnown ? error.messageKey : 'desktopSecrets.failed' };
    }
  }
}

const isWithoutAnswer = (error: unknown) =>
  isUnanswered(error) ||
  (error instanceof DesktopSecretsError && error.messageKey === 'desktopSecrets.failed');
