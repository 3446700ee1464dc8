/**
 * Labels that may sign in or out, pay, send, delete or agree to something. Discovery explores on its own
 * and leaves these elements alone.
 */
export const RISKY_LABEL_PATTERN = new RegExp(
  [
    String.raw`\b(?:log[ _-]?(?:in|out)|sign[ _-]?in|password|passcode|otp|delete|remove|erase|buy|pay|purchase|payment|checkout|place (?:\w+ )?order|(?:order|book) now|subscribe|unsubscribe|send|submit|transfer|save|confirm|accept|agree|allow|enable|finish|complete|continue|next|ok)\b`,
    'sign.?out',
    String.raw`(?<!\b(?:can|how to|do i) )\bcancel (?:\w+ ){0,2}(?:booking|reservation|appointment|order|item|subscription|membership|trip|ticket|flight|ride|stay)s?\b`,
    String.raw`\brequest (?:an? )?(?:cancellation|refund|return)\b`,
    '로그인|비밀번호|인증번호|삭제|지우기|초기화|탈퇴|결제|구매|구입|주문|지불|예[약매]하기|(?:지금|바로) ?예[약매]|송금|전송|제출|구독|로그 ?아웃|저장|확인|동의|허용|완료|계속|다음',
    // Not "어린이체험", an outing for children, nor "내보내기", an export.
    '이체(?: ?하|(?![가-힣]| (?:내역|결과|한도|수수료|조회)))|(?<!내)보내기|예[약매][을를]? ?취소(?! ?(?:규정|정책|수수료|안내|가능|불가|방법|는 ))|해지 ?하',
    'ログイン|ログアウト|サインアウト|パスワード|削除|消去|初期化|購入|買う|支払|払う|決済|注文|予約(?:する|を確定)|今すぐ予約|送信|退会|保存|確認|同意|許可|完了|続行|次へ',
    '(?:送金|振り?込)(?!履歴|明細|手数料|め)|予約[をの]?お?(?:キャンセル|取り?消)(?!料|規定|ポリシー|について|無料|可|不可|方法)|解約する',
    // Lists of earlier orders may be opened, and what they hold can be taken back, often after a mere question.
    '(?:취소|반품|환불|교환) ?(?:신청|요청|접수|하기)|(?:전체|부분|선택|상품) ?취소|(?:キャンセル|返品|返金|交換)(?:する|を?(?:申請|依頼|リクエスト))',
    // As answers to a question: "Yes, cancel", but not "네 컷 사진".
    '^ ?(?:yes|예|네|はい) ?(?:[,、。!–—]|cancel|취소|キャンセル|$)',
  ].join('|'),
  'i',
);

/** Names of what an order has to cost at least, and of those made before: in them alone an order is nothing to do. */
const harmlessOrders = new RegExp(
  [
    String.raw`최소 ?주문(?: ?금?액|(?!\p{L}| ?하))|주문 ?(?:내역|이력)`,
    String.raw`最[低小]ご?注文(?: ?金?額|(?!\p{L}))|注文履歴`,
  ].join('|'),
  'gu',
);

export function hasRiskyLabel(text: string): boolean {
  // Full-width letters, half-width kana and line breaks don't make it another word.
  const words = text
    .normalize('NFKC')
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .replace(/[\s_./:-]+/g, ' ')
    .replace(harmlessOrders, ' ');
  return RISKY_LABEL_PATTERN.test(words);
}

/** Whether discovery may tap or scroll an element. */
export function isSafeCandidateLabel({ role, text }: { role: string; text: string }): boolean {
  return !/EditText|WebView|SurfaceView/i.test(role) && text.trim() !== '' && !hasRiskyLabel(text);
}
