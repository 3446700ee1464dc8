import { z } from 'zod';
import { boundedText, isTrimmed, printableText } from '../../../shared/contracts/primitives.ts';
import { isDistinct } from '../../../shared/contracts/record-rule.ts';
import { type LocalIdentity, sameIdentity } from '../session/local-identity.ts';
import { canonicalServerOrigin, normalizeServerOrigin } from '../session/server-origin.ts';
import type { SecureJsonStore } from '../storage/secure-json-store.ts';

const SafeText = boundedText(200).regex(printableText).refine(isTrimmed);

/** An agent that must not stay authorised, and the account in whose name it can be revoked. */
export const RevocationTarget = z.strictObject({
  serverUrl: z.string().refine(isServerOrigin),
  userId: SafeText,
  agentId: SafeText,
  name: z.string().max(100),
});
export type RevocationTarget = z.infer<typeof RevocationTarget>;

/** Any record that names an agent, whatever else it holds. */
export const AgentRecord = z.looseObject(RevocationTarget.shape);
export type AgentRecord = z.infer<typeof AgentRecord>;

const JournalFile = z.object({
  version: z.literal(1),
  targets: z
    .array(RevocationTarget)
    .max(256)
    .refine((targets) => isDistinct(targets.map(agentIdentityKey))),
});

export class RevocationJournalUnavailable extends Error {
  constructor(options?: ErrorOptions) {
    super('Agent revocation journal unavailable', options);
  }
}

/** Remembers, through crashes and logins of others, which agents the server has still to be told to revoke. */
export class AgentRevocationJournal {
  readonly #store: SecureJsonStore;
  #restored: Map<string, RevocationTarget> | undefined;

  constructor(store: SecureJsonStore) {
    this.#store = store;
  }

  hasPending(): boolean {
    return this.#targets.size > 0;
  }

  forIdentity(identity: LocalIdentity): RevocationTarget[] {
    return [...this.#targets.values()].filter((target) => sameIdentity(target, identity));
  }

  /** One that cannot be written now stays in memory for the next write. */
  remember({ serverUrl, userId, agentId, name }: AgentRecord): RevocationTarget {
    const targets = this.#targets;
    const target = { serverUrl, userId, agentId, name };
    targets.set(agentIdentityKey(target), target);
    this.#write(targets);
    return target;
  }

  forget(target: RevocationTarget): void {
    const others = new Map(this.#targets);
    others.delete(agentIdentityKey(target));
    this.#write(others);
    this.#restored = others;
  }

  get #targets(): Map<string, RevocationTarget> {
    this.#restored ??= this.#read();
    return this.#restored;
  }

  #read(): Map<string, RevocationTarget> {
    if (!this.#store.available()) throw new RevocationJournalUnavailable();
    try {
      const { targets = [] } = this.#store.read(JournalFile) ?? {};
      return new Map(targets.map((target) => [agentIdentityKey(target), target]));
    } catch (cause) {
      throw new RevocationJournalUnavailable({ cause });
    }
  }

  #write(held: Map<string, RevocationTarget>): void {
    try {
      if (held.size === 0) this.#store.remove();
      else this.#store.save(JournalFile.parse({ version: 1, targets: [...held.values()] }));
    } catch (cause) {
      throw new RevocationJournalUnavailable({ cause });
    }
  }
}

function agentIdentityKey({ serverUrl, userId, agentId }: RevocationTarget): string {
  return JSON.stringify([serverUrl, userId, agentId]);
}

function isServerOrigin(text: string): boolean {
  const origin = canonicalServerOrigin(text);
  try {
    return normalizeServerOrigin(origin) === origin;
  } catch {
    return false;
  }
}
