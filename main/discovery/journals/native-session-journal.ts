/*
 * Records the life of a run's automation session in one file, so that a session that may exist is
 * not forgotten. The phase goes from CREATING to OWNED, DELETING and ABSENT, and a new creation
 * starts again from ABSENT or from an empty file. The hooks in lifecycle write these steps: the
 * intention is stored before the session is created or deleted, the result afterwards. If the
 * process ends in between, the record still says CREATING or DELETING and beforeCreate refuses
 * another session. A creation with an unknown outcome is closed by confirmForcedAutomationStop.
 */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { DiscoveryPlatform } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { PackageName } from '../../../shared/contracts/discovery/discovery-selection.ts';
import { boundedText, Uuid } from '../../../shared/contracts/primitives.ts';
import { rule } from '../../../shared/contracts/record-rule.ts';
import type { SecureFolder, SecureJsonStore } from '../../core/storage/secure-json-store.ts';
import { requireLocalOrigin } from '../../devices/connected/local-origin.ts';
import type { SessionLifecycleHooks } from '../../devices/webdriver/appium-session.ts';
import { DiscoveryScope, openRunFile } from '../run/discovery-scope.ts';
import { ensure, isSameRecord } from '../run/ensure.ts';
import { JournalFile } from './journal-file.ts';

/**
 * Turns the error of requireLocalOrigin into false, which is what refine needs to reject the
 * value.
 */
function isLocalOrigin(text: string): boolean {
  try {
    return Boolean(requireLocalOrigin(text));
  } catch {
    return false;
  }
}

/** The device and app that a run's sessions are for, and the automation server that holds them. */
export const NativeSessionBinding = z.strictObject({
  appiumUrl: z
    .string()
    .refine(isLocalOrigin)
    .transform((text) => new URL(text).origin),
  deviceKeySnapshot: boundedText(200),
  platform: DiscoveryPlatform.default('ANDROID'),
  packageSnapshot: PackageName,
});
export type NativeSessionBinding = z.infer<typeof NativeSessionBinding>;

const recordFields = {
  version: z.literal(1),
  scope: DiscoveryScope,
  binding: NativeSessionBinding,
  /** New for each attempt to create a session. */
  attemptRef: Uuid,
  phase: z.enum(['CREATING', 'OWNED', 'DELETING', 'ABSENT']),
  /** Nobody knew whether a session had been created, so whatever was on the device was ended. */
  forcedAutomationStop: z.literal(true).optional(),
  sessionId: z
    .string()
    .regex(/^[A-Za-z0-9_-]{1,500}$/)
    .nullable(),
};

/**
 * Without a forced stop, the session id is missing exactly while CREATING. After an ordinary
 * deletion the ABSENT record keeps its id; ABSENT without an id is valid only with
 * forcedAutomationStop.
 */
const NativeSessionRecord = z
  .strictObject(recordFields)
  .check(
    rule(({ phase, forcedAutomationStop, sessionId }) =>
      forcedAutomationStop
        ? phase === 'ABSENT' && sessionId === null
        : (sessionId === null) === (phase === 'CREATING'),
    ),
  );
export type NativeSessionRecord = z.infer<typeof NativeSessionRecord>;

/** Knows whether a run's session on the device may exist, also after a crash at any moment. */
export class NativeSessionJournal {
  readonly scope: DiscoveryScope;
  readonly binding: NativeSessionBinding;
  /** Handed to the driver, which calls them around each change of its session. */
  readonly lifecycle: SessionLifecycleHooks;
  readonly #file: JournalFile<NativeSessionRecord>;

  constructor(scope: DiscoveryScope, binding: NativeSessionBinding, store: SecureJsonStore) {
    // Parsing reduces the server's URL to its origin and fills in the platform. Stored records
    // pass through the same schema, so isOwn compares both in the same form.
    const own = {
      scope: Object.freeze(DiscoveryScope.parse(scope)),
      binding: Object.freeze(NativeSessionBinding.parse(binding)),
    };
    this.scope = own.scope;
    this.binding = own.binding;
    // A record for another device, app or server makes reading fail. Taking it for an empty file
    // would hide a session that may still exist.
    const isOwn = ({ scope: s, binding: b }: NativeSessionRecord) =>
      isSameRecord({ scope: s, binding: b }, own);
    this.#file = new JournalFile(store, NativeSessionRecord.check(rule(isOwn)));
    this.lifecycle = {
      assertAbsent: () => this.#assertAbsent(),
      beforeCreate: (appId) => this.#beforeCreate(appId),
      created: (sessionId) => this.#created(sessionId),
      // Does nothing unless a creation is open. The forced stop is noted here as well, because no
      // other ABSENT record may lack a session id.
      notCreated: () => {
        const record = this.read();
        if (record?.phase === 'CREATING') this.confirmForcedAutomationStop(record);
      },
      beforeDelete: (sessionId) => this.#beforeDelete(sessionId),
      deleted: (sessionId) => this.#deleted(sessionId),
    };
  }

  read(): NativeSessionRecord | null {
    return this.#file.read();
  }

  /** Notes that a creation whose outcome was unknown has left nothing on the device. */
  confirmForcedAutomationStop(record: NativeSessionRecord): void {
    // The save below also compares the given record with the file, so one that was read before a
    // later change is refused.
    ensure(record.phase === 'CREATING' && record.sessionId === null, 'VERSION_CONFLICT');
    const { sessionId, ...others } = record;
    this.#file.save(record, { ...others, phase: 'ABSENT', forcedAutomationStop: true, sessionId });
  }

  /**
   * Returns what it read, so that beforeCreate can hand it to save as the expected content.
   */
  #assertAbsent(): NativeSessionRecord | null {
    const record = this.read();
    ensure(record === null || record.phase === 'ABSENT', 'ACTION_UNKNOWN');
    return record;
  }

  /**
   * Must be stored before the driver creates anything: a crash right after the creation would
   * otherwise leave a session without a trace. The record is built anew, so the id or forced stop
   * of the previous session doesn't carry over.
   */
  #beforeCreate(appId: string): void {
    ensure(appId === this.binding.packageSnapshot, 'FORBIDDEN');
    const { scope, binding } = this;
    const attemptRef = randomUUID();
    this.#file.save(this.#assertAbsent(), {
      version: 1,
      scope,
      binding,
      attemptRef,
      phase: 'CREATING',
      sessionId: null,
    });
  }

  /**
   * Keeps the attemptRef of the creation. An id that doesn't fit the pattern fails before writing,
   * and the record stays CREATING.
   */
  #created(sessionId: string): void {
    const record = this.read();
    ensure(record?.phase === 'CREATING', 'VERSION_CONFLICT');
    this.#file.save(record, { ...record, phase: 'OWNED', sessionId });
  }

  #beforeDelete(sessionId: string): void {
    const record = this.read();
    // DELETING is allowed too, so that a deletion that was interrupted can be tried again with the
    // same id.
    const isHeld = record?.phase === 'OWNED' || record?.phase === 'DELETING';
    ensure(isHeld && record.sessionId === sessionId, 'VERSION_CONFLICT');
    this.#file.save(record, { ...record, phase: 'DELETING' });
  }

  /**
   * Needs the DELETING record of this very session, so a late report about an earlier session
   * can't mark the present one as gone.
   */
  #deleted(sessionId: string): void {
    const record = this.read();
    ensure(record?.phase === 'DELETING' && record.sessionId === sessionId, 'VERSION_CONFLICT');
    this.#file.save(record, { ...record, phase: 'ABSENT' });
  }
}

export const openNativeSessionJournal = (
  folder: SecureFolder,
  scope: DiscoveryScope,
  binding: NativeSessionBinding,
) => new NativeSessionJournal(scope, binding, openRunFile(folder, 'native', scope));
