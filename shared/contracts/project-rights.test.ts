/*
 * Checks the rights table of `rightsIn` for user `u1`, as owner, as member in each role and as
 * stranger. Each row lists the granted rights in the order in which `rightsIn` returns them.
 */
import { expect, test } from 'vitest';
import { type ProjectRole, rightsIn } from './project-rights.ts';

const owner = 'the project names them';
type Who = ProjectRole | typeof owner | 'nobody';

test.for<[who: Who, status: 'ACTIVE' | 'ARCHIVED', rights: string]>([
  [owner, 'ACTIVE', 'canWrite canManage canConfigure canAuthor isOwner'],
  ['OWNER', 'ACTIVE', 'canWrite canManage canConfigure'],
  ['ADMIN', 'ACTIVE', 'canWrite canManage canConfigure canAuthor'],
  ['EDITOR', 'ACTIVE', 'canWrite canAuthor'],
  ['VIEWER', 'ACTIVE', ''],
  ['nobody', 'ACTIVE', ''],
  [owner, 'ARCHIVED', 'canConfigure isOwner'],
  ['ADMIN', 'ARCHIVED', 'canConfigure'],
  ['EDITOR', 'ARCHIVED', ''],
])('%s in an %s project: %s', ([who, status, expected]) => {
  // The owner is known by the project's `userId` alone, without a member entry. That sets the
  // first row apart from the member with the role `OWNER`, who lacks `canAuthor` and `isOwner`.
  const members = who === owner || who === 'nobody' ? [] : [{ userId: 'u1', role: who }];
  const project = { userId: who === owner ? 'u1' : 'u2', status };
  const granted = Object.entries(rightsIn(project, members, 'u1')).filter(([, isGranted]) => isGranted);
  expect(granted.map(([right]) => right).join(' ')).toBe(expected);
});
