import { z } from 'zod';
import { boundedText, Uuid } from '../../../shared/contracts/primitives.ts';
import { rule } from '../../../shared/contracts/record-rule.ts';

/** A process number alone may have been given to another program since. */
const ProcessRef = z.strictObject({ pid: z.int().positive(), startedAt: boundedText(100) });
export type ProcessRef = z.infer<typeof ProcessRef>;

export const isSameProcess = (one: ProcessRef, other: ProcessRef) =>
  one.pid === other.pid && one.startedAt === other.startedAt;

/** A process that a web run started, with all that it started in turn. */
export const OwnedProcessIdentity = z
  .strictObject({
    schemaVersion: z.literal(1),
    platform: z.enum(['darwin', 'linux', 'win32']),
    ...ProcessRef.shape,
    /** Stands on its command line. */
    nonce: Uuid,
    /** Who started and recorded it. */
    mainProcess: ProcessRef,
    /** Missing where the system has no process groups. */
    groupId: z.int().positive().nullable(),
    members: z.array(ProcessRef).min(1).max(1024),
  })
  .check(
    rule((identity) => {
      const { pid, startedAt, mainProcess, members, platform, groupId } = identity;
      return (
        members.filter((member) => isSameProcess(member, identity)).length === 1 &&
        new Set(members.map((member) => `${member.pid} ${member.startedAt}`)).size === members.length &&
        mainProcess.pid !== pid &&
        startedAt !== 'UNKNOWN' &&
        mainProcess.startedAt !== 'UNKNOWN' &&
        groupId === (platform === 'win32' ? null : pid)
      );
    }, 'Invalid owned browser identity'),
  );
export type OwnedProcessIdentity = z.infer<typeof OwnedProcessIdentity>;
