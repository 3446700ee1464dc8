import { product } from '../../../../shared/product.ts';

export const redacted = '[REDACTED]';
const longestText = 2000;

/** Each rule works on what the rules before it have left. */
const rules: [RegExp, string][] = [
  [/-----BEGIN ([A-Z ]*PRIVATE KEY[A-Z ]*)-----[\s\S]*?(?:-----END \1-----|$)/g, redacted],
  [/(bearer\s+)\S+/gi, `$1${redacted}`],
  [/\b(set-cookie|cookie)[^\S\n]*[:=].*/gi, `$1: ${redacted}`],
  [/([?&][^=\s&#]+=)[^&\s#]*/g, `$1${encodeURIComponent(redacted)}`],
  [
    /\b(access[-_ ]?key|api[-_ ]?key|credential|password|secret|signature|token|webhook)\s*[:=]\s*[^\s,;]+/gi,
    `$1=${redacted}`,
  ],
  [/(postgres(?:ql)?:\/\/)\S*@/gi, `$1${redacted}@`],
  [/(https:\/\/hooks\.slack\.com\/services\/)[\w+/-]+/g, `$1${redacted}`],
  [/\b(?:AKIA|ASIA)[A-Z0-9]{16}\b/g, redacted],
  [/\bxox[baprs]-[A-Za-z0-9-]+/g, redacted],
  [new RegExp(`\\b${product.tokenPrefix}_usr_[0-9a-f]{64}\\b`, 'g'), redacted],
  // Without the look-behind, a long text without an address would be searched again from each of its letters.
  [/(?<![\p{L}\p{N}._%+-])[\p{L}\p{N}._%+-]+@[\p{L}\p{N}.-]+\.[\p{L}\p{N}-]{2,}/gu, redacted],
];

/** Takes tokens, keys, passwords and e-mail addresses out of a text that is about to be logged. */
export function redactText(text: string): string {
  const safe = rules.reduce(
    (result, [secret, replacement]) => result.replace(secret, replacement),
    text.slice(0, longestText * 4),
  );
  return safe.length > longestText ? `${safe.slice(0, longestText - 1)}…` : safe;
}
