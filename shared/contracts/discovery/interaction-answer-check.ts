import {
  assertContract,
  assertIntegerRange,
  assertSafeReference,
  assertSafeText,
  parseContract,
} from '../contract-checks.ts';
import { InteractionAnswer } from './discovery-interaction.ts';

/** Secrets and addresses that must not reach the service in the words of an answer. */
const privatePattern =
  /password|passwd|api[_ -]?key|bearer|비밀번호|인증번호|비밀키|パスワード|認証コード|[a-z0-9_.+-]@[a-z0-9_.-]+\.[a-z]{2}/i;

/** Checks what the user answered to a question before it leaves this computer. */
export function validateInteractionAnswer(value: unknown): InteractionAnswer {
  const answer = parseContract(InteractionAnswer, value);
  assertIntegerRange(answer.expectedRunVersion, 1, Number.MAX_SAFE_INTEGER, 'expectedRunVersion');
  assertIntegerRange(answer.interactionVersion, 1, Number.MAX_SAFE_INTEGER, 'interactionVersion');
  assertSafeReference(answer.idempotencyKey, 'idempotencyKey');
  if (answer.answer !== null) {
    assertSafeText(answer.answer, 1000, 'answer');
    assertContract(!privatePattern.test(answer.answer), 'answer', 'PRIVACY_BLOCKED');
  }
  return answer;
}
