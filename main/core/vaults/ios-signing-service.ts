import {
  type IosSigning,
  type IosSigningReply,
  IosSigningSaveRequest,
  IosSigningScope,
} from '../../../shared/contracts/devices/ios-signing.ts';
import type { DesktopAuth } from '../auth/desktop-auth.ts';
import { timeLimit } from '../cancellation/cancellation.ts';
import { IosSigningStoreError } from '../session/access/ios-signing-access.ts';
import type { SecureJsonStore } from '../storage/secure-json-store.ts';
import { IosSigningStore } from './ios-signing-store.ts';
import { whileGranted } from './while-granted.ts';

type IosSigningServiceOptions = {
  auth: Pick<DesktopAuth, 'createIosSigningAccess'>;
  store: SecureJsonStore;
  /** How long a page waits for the server to confirm the session. */
  replyTimeoutMs?: number;
};

/** Keeps the signing settings of the signed-in account; the server never sees them. */
export class IosSigningService {
  readonly #auth: IosSigningServiceOptions['auth'];
  readonly #store: IosSigningStore;
  readonly #replyTimeoutMs: number;

  constructor({ auth, store, replyTimeoutMs = 10_000 }: IosSigningServiceOptions) {
    this.#auth = auth;
    this.#store = new IosSigningStore(store);
    this.#replyTimeoutMs = replyTimeoutMs;
  }

  get(scope: IosSigningScope): Promise<IosSigningReply> {
    return this.#reply(IosSigningScope.safeParse(scope).data, () => this.#store.get(scope));
  }

  save(request: IosSigningSaveRequest): Promise<IosSigningReply> {
    const { data } = IosSigningSaveRequest.safeParse(request);
    return this.#reply(data?.scope, () => this.#store.save(request));
  }

  remove(scope: IosSigningScope): Promise<IosSigningReply> {
    return this.#reply(IosSigningScope.safeParse(scope).data, () => this.#store.remove(scope));
  }

  /** For the automation itself: a refusal is a failure here. */
  resolve(scope: IosSigningScope, signal: AbortSignal): Promise<IosSigning | null> {
    return this.#authorized(scope, signal, () => this.#store.get(scope));
  }

  clear(): void {
    this.#store.clear();
  }

  async #authorized<Result>(
    scope: IosSigningScope,
    signal: AbortSignal,
    action: () => Result,
  ): Promise<Result> {
    return whileGranted(this.#auth.createIosSigningAccess(scope, signal), signal, action);
  }

  async #reply(
    scope: IosSigningScope | undefined,
    action: () => IosSigning | null,
  ): Promise<IosSigningReply> {
    if (!scope) return { ok: false, code: 'INVALID_INPUT' };
    try {
      return { ok: true, settings: await this.#authorized(scope, timeLimit(this.#replyTimeoutMs), action) };
    } catch (error) {
      return { ok: false, code: error instanceof IosSigningStoreError ? error.code : 'FAILED' };
    }
  }
}
