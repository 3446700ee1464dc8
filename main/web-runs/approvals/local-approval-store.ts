import { z } from 'zod';
import { DateTime } from '../../../shared/contracts/date-time.ts';
import { HttpOrigin } from '../../../shared/contracts/http-origin.ts';
import { isDistinct, rule } from '../../../shared/contracts/record-rule.ts';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import {
  type LocalApprovalRequest,
  MAX_LOCAL_ADDRESSES,
} from '../../../shared/contracts/web-runs/web-local-approvals.ts';
import {
  openSecureStore,
  type SecureFolder,
  type SecureJsonStore,
} from '../../core/storage/secure-json-store.ts';
import { WebExecutionScope } from '../execution/web-execution-scope.ts';
import { classifyAddress, normalizeAddress } from '../network/address-class.ts';
import { LocalApproval } from '../network/local-approval.ts';
import {
  type EnvironmentScope,
  isSameEnvironment,
  isSameProject,
  type WebProjectScope,
} from '../project-scope.ts';

const mostEntries = 100;
const mostOrigins = 20;

/** A version of an environment, as one user sees it. */
export const LocalApprovalScope = WebExecutionScope.omit({ localTargetId: true });
export type LocalApprovalScope = z.infer<typeof LocalApprovalScope>;

const StoredApproval = z.strictObject({
  ...LocalApprovalScope.shape,
  ...LocalApproval.shape,
  approvedAt: DateTime,
});
type StoredApproval = z.infer<typeof StoredApproval>;

const environmentOf = ({ serverUrl, userId, projectId, environmentId }: StoredApproval) =>
  [serverUrl, userId, projectId, environmentId].join(' ');

const LocalApprovalStoreFile = z
  .strictObject({ schemaVersion: z.literal(1), entries: z.array(StoredApproval).max(mostEntries) })
  .check(
    rule(({ entries }) => entries.every(({ addresses }) => areLocal(addresses))),
    rule(({ entries }) => isDistinct(entries.map((entry) => `${environmentOf(entry)} ${entry.origin}`))),
    rule(({ entries }) => {
      const versions = new Set(entries.map((entry) => `${environmentOf(entry)} ${entry.environmentHash}`));
      return versions.size === new Set(entries.map(environmentOf)).size;
    }),
  );
type LocalApprovalStoreFile = z.infer<typeof LocalApprovalStoreFile>;

const areLocal = (addresses: readonly string[]) =>
  addresses.every((address) => classifyAddress(address) === 'LOCAL');

const invalid = (cause?: unknown) => new LocalWebBoundaryError('LOCAL_APPROVAL_INVALID', { cause });
const unavailable = (cause?: unknown) => new LocalWebBoundaryError('SECURE_STORAGE_UNAVAILABLE', { cause });

/** Each address once, in one form. */
export const distinctAddresses = (addresses: readonly string[]) => [
  ...new Set(addresses.map(normalizeAddress)),
];

/**
 * Remembers which local addresses the user lets web runs reach. Every revocation raises the epoch, and whoever began
 * under an earlier one has to stop.
 */
export class LocalApprovalStore {
  readonly #store: SecureJsonStore;
  #epoch = 0;
  #isSealed = false;

  constructor(store: SecureJsonStore) {
    this.#store = store;
  }

  available(): boolean {
    try {
      return this.#store.available();
    } catch (error) {
      throw unavailable(error);
    }
  }

  /** Nothing is known while the keychain is locked: then every run asks. */
  read(): LocalApprovalStoreFile {
    if (this.#isSealed) throw unavailable();
    try {
      const file = this.available() ? this.#store.read(LocalApprovalStoreFile) : null;
      return file ?? { schemaVersion: 1, entries: [] };
    } catch (error) {
      throw invalid(error);
    }
  }

  captureEpoch(): number {
    this.read();
    return this.#epoch;
  }

  assertEpoch(epoch: number): void {
    if (this.#isSealed) throw unavailable();
    if (epoch !== this.#epoch) throw invalid();
  }

  /** Why the user has to be asked; undefined if there is no need to. */
  reason(scope: LocalApprovalScope, approval: LocalApproval): LocalApprovalRequest['reason'] | undefined {
    const { origin, addresses } = checkApproval(approval);
    const known = this.read().entries.filter((entry) => isSameEnvironment(entry, scope));
    const isOtherVersion = known.some(({ environmentHash }) => environmentHash !== scope.environmentHash);
    if (isOtherVersion) return 'ENVIRONMENT_CHANGED';
    const approved = known.find((entry) => entry.origin === origin);
    if (!approved) return 'FIRST_USE';
    const isCovered = addresses.every((address) => approved.addresses.includes(address));
    return isCovered ? undefined : 'NEW_ADDRESS';
  }

  approved(scope: LocalApprovalScope, origin: string): LocalApproval | undefined {
    const stored = this.read().entries.find(
      (entry) => isSameVersion(entry, scope) && entry.origin === origin,
    );
    return stored && { origin, addresses: stored.addresses };
  }

  /**
   * Where nothing can be stored, an approval holds for its run alone. New ones stand last, and where there are too many,
   * the oldest go.
   */
  remember(scope: LocalApprovalScope, approvals: LocalApproval[], epoch: number): void {
    const { data: version } = LocalApprovalScope.safeParse(scope);
    const checked = approvals.map(checkApproval);
    if (!version || checked.length > mostOrigins || !isDistinct(checked.map(({ origin }) => origin))) {
      throw invalid();
    }
    const { entries } = this.read();
    this.assertEpoch(epoch);
    if (!this.available()) return;
    const approvedAt = new Date().toISOString();
    const added = checked.map(({ origin, addresses }) => {
      const before = entries.find((entry) => isSameVersion(entry, version) && entry.origin === origin);
      const others = before?.addresses.filter((address) => !addresses.includes(address)) ?? [];
      return {
        ...version,
        origin,
        addresses: [...others, ...addresses].slice(-MAX_LOCAL_ADDRESSES),
        approvedAt,
      };
    });
    const others = entries.filter((entry) => !isSameEnvironment(entry, version));
    const { data: file } = LocalApprovalStoreFile.safeParse({
      schemaVersion: 1,
      entries: [...others, ...added].slice(-mostEntries),
    });
    if (!file) throw invalid();
    this.#sealUnless(() => this.#store.save(file));
  }

  list(scope: WebProjectScope): StoredApproval[] {
    return this.read().entries.filter((entry) => isSameProject(entry, scope));
  }

  revoke(scope: EnvironmentScope & { origin: string }): void {
    if (!HttpOrigin.safeParse(scope.origin).success) throw invalid();
    this.#remove((entry) => isSameEnvironment(entry, scope) && entry.origin === scope.origin);
  }

  revokeProject(scope: WebProjectScope): void {
    this.#remove((entry) => isSameProject(entry, scope));
  }

  clear(): void {
    this.#epoch += 1;
    this.#sealUnless(() => this.#store.clear());
    this.#isSealed = false;
  }

  #remove(isRemoved: (entry: StoredApproval) => boolean): void {
    this.#epoch += 1;
    this.#sealUnless(() => {
      if (!this.available() && this.#store.hasValue()) throw unavailable();
      const { entries } = this.read();
      const kept = entries.filter((entry) => !isRemoved(entry));
      if (kept.length === entries.length) return;
      if (kept.length > 0) this.#store.save({ schemaVersion: 1, entries: kept });
      else this.#store.remove();
    });
  }

  /** If a write fails, the file may still allow what the user has forbidden, so nothing in it counts any more. */
  #sealUnless(write: () => void): void {
    try {
      write();
    } catch (error) {
      this.#isSealed = true;
      throw unavailable(error);
    }
  }
}

export const openLocalApprovalStore = (folder: SecureFolder) =>
  new LocalApprovalStore(openSecureStore(folder, 'web-local-approvals.enc', { durable: true }));

const isSameVersion = (entry: StoredApproval, scope: LocalApprovalScope) =>
  isSameEnvironment(entry, scope) && entry.environmentHash === scope.environmentHash;

function checkApproval(approval: LocalApproval): LocalApproval {
  const { data } = LocalApproval.safeParse(approval);
  if (!data || !areLocal(data.addresses)) throw invalid();
  return { origin: data.origin, addresses: distinctAddresses(data.addresses) };
}
