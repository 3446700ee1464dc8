import { expect, it } from 'vitest';
import {
  IosSessionStartError,
  iosSessionFailureCodeOf,
  isCleanupUnconfirmed,
} from './ios-session-start-error.ts';

const carried = 'bridge failed: IOS_SESSION_START_FAILURE:XCODE_NOT_READY:CLEANUP_UNCONFIRMED';

it('never carries a code that nobody knows', () => {
  expect(new IosSessionStartError('OTHER').message).toBe(
    'IOS_SESSION_START_FAILURE:IOS_SESSION_FAILURE_UNKNOWN',
  );
});

it.each([
  [new IosSessionStartError('XCODE_NOT_READY', true), 'XCODE_NOT_READY'],
  [new Error(carried), 'XCODE_NOT_READY'],
  [new Error(carried.padStart(1025)), undefined],
  [new Error('IOS_SESSION_START_FAILURE:OTHER'), undefined],
  [new Error('Error: IOS_SIGNING_NOT_CONFIGURED'), 'IOS_SIGNING_NOT_CONFIGURED'],
  [new Error('xIOS_SIGNING_NOT_CONFIGURED'), undefined],
  [
    Object.assign(new Error('failed'), { iosSessionFailureCode: 'IOS_DEVICE_NOT_TRUSTED' }),
    'IOS_DEVICE_NOT_TRUSTED',
  ],
  [carried, undefined],
])('reads %j as %s', (error, code) => {
  expect(iosSessionFailureCodeOf(error)).toBe(code);
});

it('doubts the device only with a known failure', () => {
  expect(isCleanupUnconfirmed(new Error(carried))).toBe(true);
  expect(isCleanupUnconfirmed(new IosSessionStartError('XCODE_NOT_READY'))).toBe(false);
  expect(isCleanupUnconfirmed(new Error('other:CLEANUP_UNCONFIRMED'))).toBe(false);
});
