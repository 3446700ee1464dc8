/*
 * Keeps logins for test environments as one file in a secure store, each with a random ref, its
 * scope and its values. Changes to single entries read the whole file, filter it and save the rest
 * as a new whole. A run gets a ref from list and hands it to use with the same scope; use then
 * passes one field's value to the typing function it was given.
 */
import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import { Uuid } from '../../../shared/contracts/primitives.ts';
import { isDistinct, rule } from '../../../shared/contracts/record-rule.ts';
import {
  type LocalWebBoundaryCode,
  LocalWebBoundaryError,
} from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { WebCredentialValues } from '../../../shared/contracts/web-runs/web-credentials.ts';
import {
  openSecureStore,
  type SecureFolder,
  type SecureJsonStore,
} from '../../core/storage/secure-json-store.ts';
import type { CredentialUse } from '../execution/web-execution.ts';
import { WebExecutionScope } from '../execution/web-execution-scope.ts';
import {
  type EnvironmentScope,
  isSameEnvironment,
  isSameProject,
  type WebProjectScope,
} from '../project-scope.ts';

const mostEntries = 100;

const StoredCredential = z.strictObject({ ref: Uuid, scope: WebExecutionScope, values: WebCredentialValues });
type StoredCredential = z.infer<typeof StoredCredential>;

/**
 * Refs must be distinct because use looks an entry up by its ref alone and takes the first match.
 */
const WebCredentialVaultFile = z
  .strictObject({ schemaVersion: z.literal(1), entries: z.array(StoredCredential).max(mostEntries) })
  .check(rule(({ entries }) => isDistinct(entries.map(({ ref }) => ref))));
type WebCredentialVaultFile = z.infer<typeof WebCredentialVaultFile>;

const NewCredential = StoredCredential.omit({ ref: true });
const UsedField = z.object({ ref: Uuid, field: WebCredentialValues.keyof() });

/** Keeps the accounts of test environments. Their values are only ever typed into a page, one at a time. */
export class WebCredentialVault {
  readonly #store: SecureJsonStore;

  constructor(store: SecureJsonStore) {
    this.#store = store;
  }

  read(): WebCredentialVaultFile {
    if (!this.#store.available()) throw new LocalWebBoundaryError('SECURE_STORAGE_UNAVAILABLE');
    // A store that holds nothing yet reads as an empty vault.
    return this.#store.read(WebCredentialVaultFile) ?? { schemaVersion: 1, entries: [] };
  }

  /** Makes this the one account of its environment; those of the environment's earlier versions go. */
  replace(scope: WebExecutionScope, values: WebCredentialValues): void {
    const added = check(NewCredential, { scope, values }, 'CREDENTIAL_INPUT_INVALID');
    const others = this.read().entries.filter((entry) => !isSameEnvironment(entry.scope, added.scope));
    // Counted without the entry being replaced: in a vault of 100, a known environment leaves 99
    // others and can be saved again, while a new one meets 100 and is refused.
    if (others.length >= mostEntries) throw new LocalWebBoundaryError('CREDENTIAL_LIMIT');
    // Each save draws a new ref, so one handed out before the replacement is no longer found.
    this.#store.save({ schemaVersion: 1, entries: [...others, { ref: randomUUID(), ...added }] });
  }

  revokeEnvironment(scope: EnvironmentScope): void {
    this.#remove((entry) => isSameEnvironment(entry.scope, scope));
  }

  revokeProject(scope: WebProjectScope): void {
    this.#remove((entry) => isSameProject(entry.scope, scope));
  }

  clear(): void {
    this.#store.clear();
  }

  /** The accounts for exactly this version of an environment, on this computer. */
  list(scope: WebExecutionScope): { ref: string }[] {
    // The comparison covers every scope field, including environmentHash and localTargetId. After
    // an environment changes, its old entry is therefore no longer listed, though it stays stored
    // until it is replaced or removed.
    const wanted = check(WebExecutionScope, scope, 'CREDENTIAL_SCOPE_INVALID');
    const { entries } = this.read();
    return entries.filter((entry) => isDeepStrictEqual(entry.scope, wanted)).map(({ ref }) => ({ ref }));
  }

  /** Asks before and after typing whether the run may go on, as the page could be another by then. */
  use: CredentialUse = async ({ scope, assertCurrent, signal, fillNative, ...wanted }) => {
    const { ref, field } = check(UsedField, wanted, 'CREDENTIAL_SCOPE_INVALID');
    const known = check(WebExecutionScope, scope, 'CREDENTIAL_SCOPE_INVALID');
    assertLive(signal);
    await assertCurrent();
    // The signal may have been aborted during the wait for assertCurrent.
    assertLive(signal);
    // Read only after that wait, so a login removed in the meantime is not typed.
    const entry = this.read().entries.find((candidate) => candidate.ref === ref);
    // An unknown ref and a ref from another scope give the same error, so the caller does not
    // learn which it was.
    if (!entry || !isDeepStrictEqual(entry.scope, known)) {
      throw new LocalWebBoundaryError('CREDENTIAL_NOT_FOUND');
    }
    try {
      await fillNative(entry.values[field]);
    } catch {
      // What a page driver says about a failure can hold what it was typing.
      throw new LocalWebBoundaryError('CREDENTIAL_FILL_FAILED');
    }
    // The value is already typed by now; a failure here stops the caller but does not take the
    // value back.
    assertLive(signal);
    await assertCurrent();
  };

  #remove(isRemoved: (entry: StoredCredential) => boolean): void {
    const { entries } = this.read();
    const kept = entries.filter((entry) => !isRemoved(entry));
    // Nothing matched, so the file is not written again.
    if (kept.length === entries.length) return;
    // When the last entry goes, the stored file is removed instead of being saved with an empty
    // list.
    if (kept.length > 0) this.#store.save({ schemaVersion: 1, entries: kept });
    else this.#store.remove();
  }
}

export const openWebCredentialVault = (folder: SecureFolder) =>
  new WebCredentialVault(openSecureStore(folder, 'web-qa-credentials.enc', { durable: true }));

/** The schema's own error could repeat a secret. */
function check<Schema extends z.ZodType>(
  schema: Schema,
  value: unknown,
  code: LocalWebBoundaryCode,
): z.infer<Schema> {
  const { success, data } = schema.safeParse(value);
  if (!success) throw new LocalWebBoundaryError(code);
  return data;
}

function assertLive(signal: AbortSignal): void {
  if (signal.aborted) throw new LocalWebBoundaryError('EXECUTION_ENDED');
}
