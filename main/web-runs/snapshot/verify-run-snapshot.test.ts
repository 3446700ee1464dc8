/*
 * Pins the canonical text and hashes to fixed values and checks which scripts the verification
 * accepts. The cases start from the sample snapshot and change one thing, so a refusal can be
 * traced to that change.
 */
import { expect, test } from 'vitest';
import { canonicalJson, contentHash } from './content-hash.ts';
import { sampleSnapshot } from './sample-snapshot.fixture.ts';
import { checkStepMapping, verifyRunSnapshot } from './verify-run-snapshot.ts';

const sample = () =>
  sampleSnapshot({
    origin: 'http://127.0.0.1:8080',
    actions: [
      { action: 'navigate', url: '/' },
      { action: 'assertVisible', target: { by: 'role', role: 'heading', name: 'Hello' } },
    ],
  });

test('The hashes of a snapshot are those that the service makes', () => {
  const { snapshot, inputHash } = sample();
  // These constants depend on every field of the sample: a change to the fixture or to the actions
  // above changes them as well.
  expect(inputHash).toBe('b597874f90304b20eae093ce8b3d6e9d4a60a2e51ec2cedda5063e0f53874f9a');
  expect(contentHash({ ...snapshot, captureEvidence: true })).toBe(
    '72bcb78e9905597226f5dc3756752758725330ec97229af5fdc2168e8ad78d4d',
  );
  expect(verifyRunSnapshot(snapshot, inputHash)).toEqual(snapshot);
  // The added field is valid in itself, but the hash was made without it.
  expect(() => verifyRunSnapshot({ ...snapshot, captureEvidence: true }, inputHash)).toThrow(
    'EVIDENCE_HASH_MISMATCH',
  );
});

test('The same content has one text', () => {
  // Names are sorted as text, which puts "10" before "9" and "B" before "a", and -0 is written as
  // 0.
  expect(canonicalJson({ b: 1, a: [true, null, 'x'], B: -0, 10: 1, 9: '\u0007' })).toBe(
    '{"10":1,"9":"\\u0007","B":0,"a":[true,null,"x"],"b":1}',
  );
  // `JSON.stringify` would turn these into null, drop them or write them as something else; here
  // they must throw.
  for (const value of [Number.NaN, { a: undefined }, [undefined], new Date(0), Buffer.from('a'), new Map()]) {
    expect(() => canonicalJson(value)).toThrow('INVALID_JSON_EVIDENCE');
  }
  // With its two quotes the text has 2,097,152 bytes, exactly the limit. One more letter exceeds
  // it.
  expect(contentHash('a'.repeat(2_097_150))).toHaveLength(64);
  expect(() => contentHash('a'.repeat(2_097_151))).toThrow('EVIDENCE_CAPACITY');
});

// The first address is relative and resolves against the base URL. Another port is another origin,
// and a user name is refused although the origin matches.
test.each([
  ['/basket?a=1', undefined],
  ['http://127.0.0.1:8080/', undefined],
  ['http://127.0.0.1:8081/', 'DESTINATION_OUTSIDE_ENVIRONMENT'],
  ['http://anna@127.0.0.1:8080/', 'DESTINATION_OUTSIDE_ENVIRONMENT'],
  ['javascript:alert(1)', 'DESTINATION_OUTSIDE_ENVIRONMENT'],
  ['http://[', 'DESTINATION_INVALID'],
])('A script that goes to %s: %s', (url, code) => {
  const { environment, source, script } = sample().snapshot;
  const definition = { ...script.definition, steps: [{ id: 'a1', tcStepId: 's1', action: 'navigate', url }] };
  const check = () => checkStepMapping(definition, source, environment);
  if (code) expect(check).toThrow(code);
  else expect(check()).toEqual(definition);
});

test('A script carries out the steps of its test case, all and no others', () => {
  const { environment, source, script } = sample().snapshot;
  const step = { id: 'a1', tcStepId: 's2', action: 'finish' };
  const check = (steps: object[]) => checkStepMapping({ ...script.definition, steps }, source, environment);
  // Here `s1` is left out and `s2` is foreign. The next script does cover `s1`, so the foreign
  // step alone must be enough to refuse it.
  expect(() => check([step])).toThrow('STEP_MAPPING_INVALID');
  expect(() =>
    check([{ ...step, id: 'a0', tcStepId: 's1', action: 'scroll', direction: 'UP', pixels: 1 }, step]),
  ).toThrow('STEP_MAPPING_INVALID');
});
