import { expect, it } from 'vitest';
import { hasRiskyLabel, isSafeCandidateLabel } from './risky-label.ts';

it.each([
  ...['signOut', 'log_in', 'NEXT', 'Delete/all', '로그인하기', '購入する', 'Sign\nout', 'ﾛｸﾞｲﾝ'],
  ...[
    'Log out',
    'Pay 49,90 €',
    'Place your order',
    'Book now',
    '로그 아웃',
    '주문하기',
    '바로 예매',
    'ログアウト',
    '今すぐ予約',
  ],
])('%s is risky', (text) => expect(hasRiskyLabel(text)).toBe(true));

it.each(['Settings', 'Nextcloud', 'Bookmarks', 'Bookings', 'Payback', '예약 내역'])(
  '%s is not risky',
  (text) => expect(hasRiskyLabel(text)).toBe(false),
);

it('never offers what can be typed into', () => {
  expect(isSafeCandidateLabel({ role: 'android.widget.Button', text: 'Settings' })).toBe(true);
  expect(isSafeCandidateLabel({ role: 'android.widget.edittext', text: 'Settings' })).toBe(false);
});
