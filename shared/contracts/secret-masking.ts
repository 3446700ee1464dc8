import { product } from '../product.ts';

/** Stands in for every secret, whatever its length or kind. */
export const MASK = '***MASKED***';

const longestExtraValues = 65_536;

const keyWords = 'password|passwd|pwd|pin|secret|token|api[_-]?key|authorization';
const separator = String.raw`["']?\s*[:=]\s*`;

/** In the order in which they are applied: each works on what the one before has left. */
const rules: readonly [pattern: RegExp, replacement: string][] = [
  [/(cookie\s*[:=]\s*)[^\r\n]*/gi, `$1${MASK}`],
  [
    new RegExp(String.raw`((?:${keyWords}|cookie)${separator})"[^"\\]*(?:\\[^][^"\\]*)*"`, 'gi'),
    `$1"${MASK}"`,
  ],
  [
    new RegExp(String.raw`((?:${keyWords}|cookie)${separator})'[^'\\]*(?:\\[^][^'\\]*)*'`, 'gi'),
    `$1'${MASK}'`,
  ],
  [new RegExp(String.raw`(authorization${separator})(?:bearer|basic)\s+[^\s,"'}]+`, 'gi'), `$1${MASK}`],
  [new RegExp(String.raw`\b${product.tokenPrefix}_(?:agent_[0-9a-f]{48}|usr_[0-9a-f]{64})\b`, 'gi'), MASK],
  [new RegExp(String.raw`((?:${keyWords})${separator})[^\r\n]*`, 'gi'), `$1${MASK}`],
  [
    /((?:password|passwd|pwd|pin|secret|token|bearer|apikey|authorization)["':=\s]+)[^\s,"'&}]+/gi,
    `$1${MASK}`,
  ],
  // Card numbers, then resident registration numbers.
  [/\b\d{4}(?:[-\s]?\d{4}){3}\b/g, MASK],
  [/\b\d{6}[-\s]?[1-4]\d{6}\b/g, MASK],
];

/** Every rule needs one of these. Most texts have none, and this one test is much quicker than all the rules. */
const hint = new RegExp(String.raw`${keyWords}|bearer|cookie|${product.tokenPrefix}_|\d{4}[-\s]?\d\d`, 'i');

/** Replaces known values. Where two begin at the same place, the longer one wins. */
function maskValues(text: string, values: readonly string[]): string {
  const upcoming = values.map((value) => ({ value, index: text.indexOf(value) }));
  let masked = '';
  let position = 0;
  for (;;) {
    let first: { value: string; index: number } | undefined;
    for (const candidate of upcoming) {
      if (candidate.index !== -1 && candidate.index < position) {
        candidate.index = text.indexOf(candidate.value, position);
      }
      if (candidate.index !== -1 && (!first || candidate.index < first.index)) first = candidate;
    }
    if (!first) return masked + text.slice(position);
    masked += text.slice(position, first.index) + MASK;
    position = first.index + first.value.length;
  }
}

/** Masks the secrets in a text: those it can recognise, and the `extraValues` that the caller knows. */
export function maskSecretText(text: string, extraValues: readonly string[] = []): string {
  if (!text) return text;
  let masked = text;
  if (extraValues.length > 0) {
    const values = [...new Set(extraValues)].filter(Boolean).toSorted((a, b) => b.length - a.length);
    if (values.reduce((length, value) => length + value.length, 0) > longestExtraValues) return MASK;
    masked = maskValues(text, values);
  }
  if (!hint.test(masked)) return masked;
  return rules.reduce((left, [pattern, replacement]) => left.replace(pattern, replacement), masked);
}

const sensitiveKey =
  /^(?:pwd|passwd|pin|pincode|authorization|sessionid)$|(?:password|passphrase|token|apikey|secret|privatekey|secretaccesskey|cookies?|cardnumber|cvv)$/;
const passwordWords = /비밀번호|パスワード|密码|密碼/;

/** Whether a field's name tells that its value is secret. */
export function isSensitiveKey(name: string): boolean {
  return passwordWords.test(name) || sensitiveKey.test(name.replace(/[^A-Za-z0-9]/g, '').toLowerCase());
}
