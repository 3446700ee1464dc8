import { waitFor } from '@testing-library/react';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { dropFailedWrite, failedWrites } from '../../errors/failed-writes.ts';
import { connectPage, emptyProject, openSession } from '../../session/page-session.fixture.tsx';
import { changeProject } from '../projects/change-project.ts';
import type { Project, ProjectFields } from '../projects/project-records.ts';
import type { SeenChange } from './change-seen-record.ts';
import { mergeEntries } from './rebase-change.ts';
import { useKeptWrite } from './use-kept-write.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

const webUrl = 'https://mine.example/';
const route = 'PATCH /api/projects/:id';
let seen: Project;
beforeEach(async () => {
  ({ data: seen } = await control.as('seoyeon', 'POST', '/api/projects', emptyProject()));
});

const storedProject = () => control.records.projects.find(seen.id);
const changeElsewhere = (change: object) =>
  control.as('seoyeon', 'PATCH', `/api/projects/${seen.id}`, change);
const openWrite = () => {
  const { client, use } = openSession();
  return use(() =>
    useKeptWrite({
      mutationFn: (change: SeenChange<Project, ProjectFields>) => changeProject(client, change),
      what: ({ change }) => String(Object.values(change)),
      holdsText: true,
    }),
  );
};

test('a change is stored beside what others have changed, and once although its reply was lost', async () => {
  const write = openWrite();
  await changeElsewhere({ title: 'Theirs' });
  seen = await write.current.mutateAsync({ seen, change: { webUrl } });
  expect(storedProject()).toMatchObject({ title: 'Theirs', webUrl });

  control.loseReply(route, { times: 1 });
  const change = { androidPackage: 'example.app' };
  await expect(write.current.mutateAsync({ seen, change })).rejects.toThrow();
  const stored = storedProject();
  expect(await write.current.mutateAsync({ seen, change })).toMatchObject(change);
  expect(storedProject()).toEqual(stored);

  // What was stored unanswered is nobody else's, and gives way to the user's next text.
  control.loseReply(route, { times: 1 });
  await expect(write.current.mutateAsync({ seen, change: { iosBundleId: 'first' } })).rejects.toThrow();
  await write.current.mutateAsync({ seen, change: { iosBundleId: 'second' } });
  expect(storedProject()).toMatchObject({ iosBundleId: 'second' });

  // The next text was begun while one that is refused then still showed.
  control.fail(route, 503, undefined, { times: 1 });
  await expect(write.current.mutateAsync({ seen, change: { title: 'Refused' } })).rejects.toThrow();
  await write.current.mutateAsync({ seen: { ...seen, title: 'Refused' }, change: { title: 'Next' } });
  expect(storedProject()).toMatchObject({ title: 'Next' });
  failedWrites().forEach(dropFailedWrite);
});

test.each([
  ['guarded by a version', { webUrl }, { webUrl: 'https://theirs.example/' }],
  ['that the service compares with nothing', { description: 'Mine' }, { description: 'Theirs' }],
])(
  "somebody else's change of the same field, %s, is undone only when the user wants it",
  async (_name, mine, theirs) => {
    const write = openWrite();
    await changeElsewhere(theirs);
    write.current.mutate({ seen, change: mine });
    await waitFor(() => expect(failedWrites()).toHaveLength(1));
    expect(storedProject()).toMatchObject(theirs);
    const [failed] = failedWrites();
    expect(failed).toMatchObject({
      what: String(Object.values(mine)),
      theirs: String(Object.values(theirs)),
    });

    if (failed) dropFailedWrite(failed);
    failed?.retry?.();
    await waitFor(() => expect(storedProject()).toMatchObject(mine));
  },
);

test('two changes of a list keep what either has added and neither has removed', () => {
  const merged = mergeEntries({ seen: ['a', 'b', 'c'], mine: ['a', 'c', 'd'], theirs: ['b', 'c', 'e'] });
  expect(merged).toEqual(['c', 'e', 'd']);
});
