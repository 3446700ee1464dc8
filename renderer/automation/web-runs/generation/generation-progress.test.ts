import { act, waitFor } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { writeWebGenerationPointer } from '../../../core/data/web-runs/web-generation-pointer.ts';
import { openSession } from '../../../core/session/page-session.fixture.tsx';
import { lost, refused, serve } from '../../scenarios/scripted-service.fixture.tsx';
import { useWebScriptGenerationProgress } from './use-web-script-generation-progress.ts';

beforeEach(() => sessionStorage.clear());

const place = { projectId: 'p1', recordId: 'r1', testCaseId: 't1' };
const identity = { serverUrl: 'https://vostrel.example', userId: 'u1' };
const path = '/api/projects/p1/web-script-generations';
const idempotencyKey = crypto.randomUUID();
const hash = '0'.repeat(64);

function follow(answers: Parameters<typeof serve>[0]) {
  const bridge = { getSession: async () => identity, getServerUrl: async () => identity.serverUrl };
  const service = serve(answers, bridge);
  const options = { ...place, opened: true, canCancel: true };
  const progress = openSession().use(() => useWebScriptGenerationProgress(options));
  return { progress, ...service };
}

/** Stores the pointer to a generation that was requested so long ago. */
const leavePointer = (age: number) =>
  writeWebGenerationPointer(sessionStorage, {
    ...{ schemaVersion: 1, scope: { ...identity, ...place }, environmentId: 'e1', idempotencyKey },
    ...{ generationId: 'g1', createdAt: new Date(Date.now() - age).toISOString(), cancelRequested: false },
  });

test.for<[what: string, age: number, answer: unknown, isActive: boolean]>([
  ['is not there yet', 140_000, refused(404), true],
  ['never came to be', 150_000, refused(404), false],
  ['cannot be looked up', 150_000, refused(403), true],
])('a generation that %s', async ([, age, answer, isActive]) => {
  leavePointer(age);
  const { progress, bodiesOf } = follow({ [`GET ${path}/by-key/${idempotencyKey}`]: () => answer });
  await waitFor(() => expect(progress.current.ready).toBe(true));
  await waitFor(() => expect(bodiesOf(`GET ${path}/by-key/${idempotencyKey}`).length).toBeGreaterThan(1));
  await waitFor(() => expect(progress.current.active).toBe(isActive));
  expect(sessionStorage.length).toBe(isActive ? 1 : 0);
});

test.for<[what: string, answer: unknown, isActive: boolean]>([
  ['refused', refused(409), false],
  ['cut off', lost, true],
  ['answered with a fault', refused(500), true],
])('a request that was %s', async ([, answer, isActive]) => {
  const { progress, bodiesOf } = follow({ [`POST ${path}`]: () => answer });
  await waitFor(() => expect(progress.current.ready).toBe(true));
  await act(() =>
    progress.current.start({
      ...{ testCaseId: 't1', environmentId: 'e1', model: 'some/model', instructions: '', locale: 'ko' },
      ...{ expectedSourceHash: hash, expectedEnvironmentHash: hash, credentialFields: [] },
    }),
  );
  expect(progress.current).toMatchObject({ active: isActive, error: isActive ? null : expect.anything() });
  expect(bodiesOf(`POST ${path}`)).toHaveLength(1);
});
