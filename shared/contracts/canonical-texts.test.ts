/*
 * Pins the exact JSON text of app builds and action commands, character by character. Both groups
 * feed in fields in varying order and expect one fixed result, since a text that is hashed or
 * compared must not depend on how its object was put together. The second group also pins which
 * decisions are refused.
 */
import { createHash } from 'node:crypto';
import { describe, expect, it } from 'vitest';
import { canonicalAppBuildJson, fingerprintAppBuild } from './devices/app-build-fingerprint.ts';
import { receiptToActionCommand, serializeActionCommand } from './discovery/exploring/action-command-text.ts';

describe('the canonical text of an app build', () => {
  const base = { name: 'base.apk', sha256: 'a'.repeat(64) };
  const split = { name: 'Split.apk', sha256: 'b'.repeat(64) };
  const build = { schemaVersion: 1, platform: 'ANDROID', packageName: 'com.example.shop' } as const;
  // Split.apk stands before base.apk because an uppercase S has a lower character code than a
  // lowercase b; a sort by the rules of a language would turn them round.
  const text = `{"schemaVersion":1,"platform":"ANDROID","packageName":"com.example.shop","apks":[{"name":"Split.apk","sha256":"${split.sha256}"},{"name":"base.apk","sha256":"${base.sha256}"}]}`;

  it('does not depend on the order in which its files and fields were read', () => {
    expect(canonicalAppBuildJson({ apks: [base, split], ...build })).toBe(text);
    expect(
      canonicalAppBuildJson({ ...build, apks: [split, { sha256: base.sha256, name: 'base.apk' }] }),
    ).toBe(text);
  });

  it('gives the build its fingerprint', () => {
    // The digest is taken from the literal text above, not from canonicalAppBuildJson, so a change
    // in the canonical form makes this test fail as well.
    const digest = createHash('sha256').update(text).digest('hex');
    expect(fingerprintAppBuild({ ...build, apks: [base, split] })).toBe(digest);
  });
});

describe('an action command', () => {
  // Builds a succeeded receipt around one action. The given fields are spread over nulls, so
  // whatever a case leaves out reaches the code as null, not as undefined.
  const receipt = (action: object) => ({
    requestRef: 'request',
    observationRef: 'observation',
    executionEpoch: 2,
    status: 'SUCCEEDED',
    acceptedRunVersion: 5,
    currentRunVersion: 6,
    decision: {
      schemaVersion: '1',
      requestRef: 'request',
      observationRef: 'observation',
      executionEpoch: 2,
      kind: 'ACTION',
      screen: { title: '', summary: '', stateHint: 'NORMAL' },
      rationale: '',
      action: { elementRef: null, direction: null, waitMs: null, ...action },
      question: null,
      completion: null,
    },
    actionKey: 'action',
    safeErrorCode: null,
    replayed: false,
  });
  // The expected version is 5, the accepted one of the receipt, and not 6, the current one; the
  // two differ in the receipt so that a mix-up would show.
  const text = (action: string) =>
    `{"actionKey":"action","observationRef":"observation","expectedRunVersion":5,"executionEpoch":2,"action":${action}}`;

  // The type comes first whatever the order in the decision, and fields that are null are left out
  // of the text.
  it.each([
    [{ type: 'TAP', elementRef: 'e1' }, '{"type":"TAP","elementRef":"e1"}'],
    [
      { direction: 'UP', elementRef: 'e1', type: 'SCROLL' },
      '{"type":"SCROLL","elementRef":"e1","direction":"UP"}',
    ],
    [{ type: 'BACK' }, '{"type":"BACK"}'],
    [{ waitMs: 250, type: 'WAIT' }, '{"type":"WAIT","waitMs":250}'],
  ])('for the decision %o has one text', (action, expected) => {
    expect(serializeActionCommand(receiptToActionCommand(receipt(action)))).toBe(text(expected));
  });

  // A field that does not belong to the action is refused even when it is 0 or an empty string;
  // only null counts as not given. The other cases lack a usable element or ask for a wait of
  // 5000, while 250 is accepted above.
  it.each([
    { type: 'TAP', elementRef: 'e1', waitMs: 0 },
    { type: 'TAP', elementRef: '' },
    { type: 'SCROLL', direction: 'UP' },
    { type: 'BACK', elementRef: '' },
    { type: 'WAIT', waitMs: 5000 },
  ])('is refused for the decision %o', (action) => {
    expect(() => receiptToActionCommand(receipt(action))).toThrow('INPUT_INVALID');
  });
});
