/*
 * Checks which values the shared schemas accept or refuse, mostly right at their limits. Text
 * forms run through one table, while signing, screenshot uploads and scenarios have tests of their
 * own. The scenario tests vary one valid record, and also look at the path and message of each
 * issue.
 */
import { describe, expect, it } from 'vitest';
import type { z } from 'zod';
import { DateTime, OffsetDateTime } from './date-time.ts';
import { IosSigning } from './devices/ios-signing.ts';
import { GraphVersion } from './discovery/assets/asset-batch.ts';
import { HttpOrigin } from './http-origin.ts';
import { FinalScreenshotUploadRequest } from './mobile-runs/artifacts.ts';
import { MobileScenario } from './mobile-runs/mobile-scenario.ts';
import { checkStepPhases } from './mobile-runs/step-phases.ts';
import { DiscoveryRef, RunAttemptId, SafeRef, Uuid } from './primitives.ts';

const accepts = (schema: z.ZodType, value: unknown) => schema.safeParse(value).success;

// Each row holds a name, a schema, valid texts and invalid ones. Many invalid texts miss by one
// detail: 2023 has no 29 February, the refused UUIDs have version 9 or variant `c`, 443 is the
// default port of https, and 9223372036854775808 is one above the largest signed 64-bit integer.
it.each([
  [
    'DateTime',
    DateTime,
    ['2024-02-29T10:00Z', '2024-01-01T10:00:00.123456789Z'],
    ['2023-02-29T10:00Z', '2024-01-01T10:00+00:00', '2024-01-01T24:00Z'],
  ],
  [
    'OffsetDateTime',
    OffsetDateTime,
    ['2024-01-01T10:00:00+09:00'],
    ['2024-01-01T10:00:00', '2024-01-01T10:00:00+0900'],
  ],
  [
    'Uuid',
    Uuid,
    ['123E4567-E89B-12D3-A456-426614174000', 'FFFFFFFF-FFFF-FFFF-FFFF-FFFFFFFFFFFF'],
    ['123e4567-e89b-92d3-a456-426614174000', '123e4567-e89b-12d3-c456-426614174000'],
  ],
  ['RunAttemptId', RunAttemptId, ['a'.repeat(200)], ['a'.repeat(201), '-a', 'a\n']],
  ['DiscoveryRef', DiscoveryRef, ['.a', 'a:b'], ['', 'a b']],
  ['SafeRef', SafeRef, ['a.b'], ['.a']],
  [
    'HttpOrigin',
    HttpOrigin,
    ['https://a.example:8443'],
    ['https://a.example:443', 'HTTPS://a.example', 'ftp://a.example', 'https://me@a.example', 'a.example'],
  ],
  ['GraphVersion', GraphVersion, ['0', '9223372036854775807'], ['007', '-1', '9223372036854775808', 'x']],
] as const)('%s knows its form', (_name, schema, valid, invalid) => {
  // Collects the wrongly judged texts, so that a failure shows them instead of a bare boolean.
  expect(valid.filter((text) => !accepts(schema, text))).toEqual([]);
  expect(invalid.filter((text) => accepts(schema, text))).toEqual([]);
});

it('IosSigning refuses labels that no bundle has', () => {
  const signing = (wdaBundleId: string) => ({ teamId: 'ABCDE12345', wdaBundleId });
  // The hyphen may stand inside a label but not end it, and a single label is not enough.
  expect(accepts(IosSigning, signing('com.my-team.wda'))).toBe(true);
  expect(accepts(IosSigning, signing('com.my-.wda'))).toBe(false);
  expect(accepts(IosSigning, signing('wda'))).toBe(false);
});

it('a final screenshot is small and fenced', () => {
  const request = {
    projectId: 'project',
    attemptId: 'attempt',
    kind: 'SCREENSHOT',
    fencingToken: 1,
    filename: 'execution-final.png',
    mimeType: 'image/png',
    fileSizeBytes: 10_485_760,
    checksumSha256: `${'A'.repeat(43)}=`,
    idempotencyKey: '123e4567-e89b-12d3-a456-426614174000',
  };
  // The limit is inclusive: 10,485,760 bytes are 10 MiB, and one byte more is refused.
  expect(accepts(FinalScreenshotUploadRequest, request)).toBe(true);
  expect(accepts(FinalScreenshotUploadRequest, { ...request, fileSizeBytes: 10_485_761 })).toBe(false);
  expect(accepts(FinalScreenshotUploadRequest, { ...request, fencingToken: undefined })).toBe(false);
});

describe('MobileScenario', () => {
  const steps = [{ id: 's1', action: 'tap' }];
  // Leaves out `scenarioVersion` and `startMode`, which the schema fills in by default.
  const old = { protocolVersion: 1, runId: 'r', attemptId: 'a', platform: 'ios', appId: 'shop', steps };
  const expectedAppBuild = {
    schemaVersion: 1,
    platform: 'ANDROID',
    packageName: 'com.example.shop',
    apks: [{ name: 'base.apk', sha256: 'a'.repeat(64) }],
    fingerprint: 'a'.repeat(64),
  };

  it('of protocol 1 fills in what is missing and drops what it does not know', () => {
    const full = { ...old, scenarioVersion: 1, startMode: 'PREPARED_STATE' };
    // `parse` returns a new record, so the defaults appear and `extra` is gone without an issue.
    expect(MobileScenario.parse({ ...old, extra: true })).toEqual(full);
  });

  it('of protocol 1 refuses a build that it would not guard', () => {
    // Without its own entry in protocol 1, the build would be dropped like any unknown field and
    // the scenario accepted.
    expect(accepts(MobileScenario, { ...old, expectedAppBuild })).toBe(false);
  });

  it('of protocol 2 names both faults of its build guard at once', () => {
    // The platform has to change along with the protocol, since an invalid field would keep the
    // rule between the fields from running. What remains are the two faults: `shop` differs from
    // `com.example.shop`, and the missing start mode becomes `PREPARED_STATE`.
    const guarded = { ...old, protocolVersion: 2, platform: 'android', expectedAppBuild };
    expect(MobileScenario.safeParse(guarded).error?.issues).toMatchObject([
      { path: ['expectedAppBuild'], message: 'APP_BUILD_PACKAGE_MISMATCH' },
      { path: ['startMode'], message: 'BUILD_GUARD_REQUIRES_CURRENT_STATE' },
    ]);
  });

  it('points at a step that is out of order', () => {
    // `assertText` is allowed as a precondition, so its place after `s1`, a main step for want of
    // a phase, is the only fault.
    const disordered = [...steps, { id: 's2', action: 'assertText', phase: 'PRECONDITION' }];
    expect(MobileScenario.safeParse({ ...old, steps: disordered }).error?.issues).toMatchObject([
      { path: ['steps', 1, 'phase'], message: 'PRECONDITION_NOT_LEADING' },
    ]);
  });

  it('needs a main step after the preconditions', () => {
    const precondition = { phase: 'PRECONDITION', action: 'tap' } as const;
    // One step can break two rules, and both are reported under the same index.
    expect(checkStepPhases([{ action: 'tap' }, precondition])).toEqual([
      { index: 1, issue: 'PRECONDITION_NOT_LEADING' },
      { index: 1, issue: 'PRECONDITION_ACTION_NOT_ALLOWED' },
    ]);
    expect(checkStepPhases([{ phase: 'PRECONDITION', action: 'assertText' }])).toEqual([
      { index: 0, issue: 'PRECONDITION_WITHOUT_MAIN' },
    ]);
  });
});
