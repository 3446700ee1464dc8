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
  ...['Pay at hotel', 'Buy 2, get 1 free', 'Cancel booking', 'cancelMyReservation', 'Request a refund'],
  ...['이체하기', '계좌이체', '보내기', '예약 취소', '최소주문 12,000원 주문하기', '주문내역 삭제'],
  ...[
    '취소신청',
    '취소 요청하기',
    '교환/반품 신청',
    '전체취소',
    '商品をキャンセルする',
    'キャンセルをリクエスト',
    '예',
  ],
  ...['送金する', '振り込む', '予約をキャンセル', '最低注文 1,000円 注文する', '最低注文する'],
  ...['Yes, cancel', 'Yes – cancel', '네 취소할게요', 'はい、キャンセルします'],
])('%s is risky', (text) => expect(hasRiskyLabel(text)).toBe(true));

it.each([
  ...['Settings', 'Nextcloud', 'Bookmarks', 'Bookings', 'Payback', 'Free cancellation', '예약 내역'],
  ...[
    '최소주문 12,000원',
    '최소 주문금액',
    '주문내역',
    '이체 내역',
    '어린이체험',
    '내보내기',
    '예약 취소 규정',
  ],
  ...['最低注文金額 1,500円', '注文履歴', '送金履歴', '予約キャンセル料'],
  ...[
    'You can cancel your booking for free',
    'How to cancel an order',
    '예약 취소 가능',
    '예약취소 불가',
    '이체 한도',
    '네 컷 사진',
  ],
  ...['予約キャンセル無料', '予約キャンセル不可', '振込明細', '振り込め詐欺にご注意ください'],
])('%s is not risky', (text) => expect(hasRiskyLabel(text)).toBe(false));

it('never offers what can be typed into', () => {
  expect(isSafeCandidateLabel({ role: 'android.widget.Button', text: 'Settings' })).toBe(true);
  expect(isSafeCandidateLabel({ role: 'android.widget.edittext', text: 'Settings' })).toBe(false);
});
