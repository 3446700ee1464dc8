import { expect, it } from 'vitest';
import { hasRiskyLabel, isSafeCandidateLabel } from './risky-label.ts';

it.each(['signOut', 'log_in', 'NEXT', 'Delete/all', '로그인하기', '購入する', 'Sign\nout', 'ﾛｸﾞｲﾝ'])(
  '%s is risky',
  (text) => expect(hasRiskyLabel(text)).toBe(true),
);

it.each(['Settings', 'Nextcloud', 'Bookmarks'])('%s is not risky', (text) =>
  expect(hasRiskyLabel(text)).toBe(false),
);

it('never offers what can be typed into', () => {
  expect(isSafeCandidateLabel({ role: 'android.widget.Button', text: 'Settings' })).toBe(true);
  expect(isSafeCandidateLabel({ role: 'android.widget.edittext', text: 'Settings' })).toBe(false);
});
