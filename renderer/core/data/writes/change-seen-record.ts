/*
 * What a change of a record meets on its way to the service:
 * 1. Its turn: earlier writes of this page that touch the same record are answered first (`turns.ts`).
 * 2. Its version: the one that the user saw, or a later one to which own writes have led (`own-versions.ts`).
 * 3. It is sent. If the record has another version by now, the service refuses it (`is-stale-version.ts`).
 * 4. Then the record is read anew, and the change compared with it (`rebase-change.ts`). A field that both have changed
 *    is for the user to decide, unless both changes can be merged: the write fails with `ChangedMeanwhile`.
 * 5. Otherwise what is left of the change is sent again with the version just read, three times at most.
 * Where the service compares no versions (`unguarded`), the record is read before the first sending, too.
 * A change whose sending failed is kept in mind: no later one may take it for somebody else's (`failed-changes.ts`).
 * All of this is in the page's memory alone. After a crash only what the service has stored is still there.
 * Writes that name the version of a whole project, such as deleting a test case, go through `write-as-seen.ts` instead.
 */

import type { QueryClient } from '@tanstack/react-query';
import { ChangedMeanwhile } from '../../errors/changed-meanwhile.ts';
import { isRefusedByService } from '../../transport/is-refused-by-service.ts';
import { RequestFailure } from '../../transport/request-failure.ts';
import { isOwnValue, noteFailedChange } from './failed-changes.ts';
import { isStaleVersion } from './is-stale-version.ts';
import { noteOwnVersion, ownWriteCount, versionAfterOwnWrites } from './own-versions.ts';
import { type Merges, rebaseChange } from './rebase-change.ts';
import { type Touched, takeTurn } from './turns.ts';

/** A change of a record as a screen asks for it. */
export type SeenChange<Seen, Fields> = {
  /** The record as the user saw it. */
  seen: Seen;
  /** The changed fields alone. */
  change: Partial<Fields>;
};

type RecordChange<Fields extends object, Stored, Version extends string> = Omit<Touched, 'recordId'> & {
  recordId: string;
  /** The record in whose turn it is written, where a part of one has a version of its own. */
  partOf?: string;
  /** The fields as the user saw them; those that don't change serve routes that want the whole record. */
  seen: Partial<Fields>;
  /** The version that the user saw. */
  version: Version | undefined;
  change: Partial<Fields>;
  /** How two changes of the same list come together. */
  merges?: Merges<Fields>;
  read: () => Promise<Stored>;
  /** A stored record's fields, as the change names them. */
  fieldsOf: (stored: Stored) => Partial<Fields>;
  versionOf: (stored: Stored) => Version | undefined;
  /**
   * Sends what is left of the change. `others` are the record's fields as they are known, for routes that want them
   * all. A route with an idempotency key needs a new one for each call.
   */
  send: (change: Partial<Fields>, version: Version | undefined, others: Partial<Fields>) => Promise<Stored>;
  /** The user sees own writes before the page has drawn the record anew, as where something was dragged to. */
  showsOwnWrites?: boolean;
  /** It isn't sent again once somebody else has changed the record: the user may want another change now. */
  isSentOnce?: boolean;
  /** For records in which the service compares nothing: the message of a conflict; they are read before each write. */
  unguarded?: string;
};

/** A colleague who stores again and again must not keep a write from ending. */
const maxReadings = 3;

/**
 * Changes fields of a record that the user saw. When somebody else has changed the record meanwhile, it is read anew:
 * what is stored already counts as stored, fields that nobody else has touched are sent again, and only a change of the
 * same field fails, with `ChangedMeanwhile`.
 */
export function changeSeenRecord<Fields extends object, Stored, Version extends string>(
  client: QueryClient,
  {
    recordId,
    partOf = recordId,
    seen,
    version: seenVersion,
    change,
    merges,
    ...record
  }: RecordChange<Fields, Stored, Version>,
): Promise<Stored> {
  const { group, outdates, read, fieldsOf, versionOf, send, showsOwnWrites, isSentOnce, unguarded } = record;
  const fields = Object.keys(change);
  const askedAt = showsOwnWrites ? 0 : ownWriteCount();

  async function store(readings: number, refusal?: RequestFailure): Promise<Stored> {
    let left = change;
    let others = seen;
    let version = versionAfterOwnWrites(client, recordId, { seen: seenVersion, fields, askedAt });
    if (refusal) {
      const newest = await read();
      others = fieldsOf(newest);
      const known = { ...seen };
      for (const field of fields as (keyof Fields & string)[]) {
        const values = { seen: seen[field], stored: others[field] };
        // A list that was sent may hold what others have added, and the user hasn't seen.
        if (!merges?.[field] && isOwnValue(client, recordId, field, values)) known[field] = others[field];
      }
      const rebased = rebaseChange({ seen: known, mine: change, stored: others, merges });
      if (Object.keys(rebased.theirs).length > 0) throw new ChangedMeanwhile(refusal, rebased.theirs);
      left = rebased.left;
      version = versionOf(newest);
      if (Object.keys(left).length === 0) return newest;
    }
    try {
      const stored = await send(left, version, others);
      const to = versionOf(stored);
      if (to) noteOwnVersion(client, recordId, to, { from: version, fields });
      return stored;
    } catch (error) {
      if (isStaleVersion(error) && readings > 0) return store(readings - 1, error);
      noteFailedChange(client, recordId, {
        seen: { ...seen },
        change: { ...change, ...left },
        isUnanswered: !isRefusedByService(error),
      });
      throw error;
    }
  }

  const conflict = unguarded
    ? new RequestFailure('Changed meanwhile', { status: 409, data: { messageKey: unguarded } })
    : undefined;
  return takeTurn(client, { group, recordId: partOf, outdates }, () =>
    store(isSentOnce ? 0 : maxReadings, conflict),
  );
}
