import type { ApiMethod } from '../../../shared/contracts/channels/api-proxy.ts';
import { fetchApi } from '../http/fetch-api.ts';
import type { LocalIdentity } from './local-identity.ts';
import { type DesktopSessionRecord, sessionPath } from './session-record.ts';

/** Where the server is told, in a user's name, that an agent is one no more. */
export const agentRevocationPath = (agentId: string) =>
  `/api/mobile-automation/agents/${encodeURIComponent(agentId)}/revoke`;

/** A session that has ended on this computer. Its token is kept to tell the server so. */
export class EndedSession {
  readonly identity: LocalIdentity;
  readonly #findToken: () => Promise<string>;
  /** Why the session could not be removed from the disk, if it could not. */
  readonly #leftover: unknown;

  constructor(
    { serverUrl, session }: DesktopSessionRecord,
    findToken: () => Promise<string>,
    leftover: unknown,
  ) {
    this.#leftover = leftover;
    this.identity = { serverUrl, userId: session.userId };
    this.#findToken = findToken;
  }

  revokeAgent(agentId: string): Promise<{ status: number }> {
    return this.#tell('POST', agentRevocationPath(agentId));
  }

  /** Ends the session at the server, and with it the token. */
  async revoke(): Promise<void> {
    const { ok } = await this.#tell('DELETE', sessionPath);
    if (!ok) throw new Error('Local session cleared; server revocation was not confirmed');
    // The file that is left signs nobody in any more, but its owner should know of it.
    if (this.#leftover) throw this.#leftover;
  }

  async #tell(method: ApiMethod, path: string): Promise<{ status: number; ok: boolean }> {
    const token = await this.#findToken();
    const { status, ok, body } = await fetchApi(this.identity.serverUrl, path, { method, token });
    await body?.cancel();
    return { status, ok };
  }
}
