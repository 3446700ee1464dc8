import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { secretForms } from '../../core/vaults/secret-forms.ts';
import { escapePattern } from './escape-pattern.ts';

const longestValue = 8192;
const mostSecrets = 1000;
const longestTotal = 65_536;
const longestText = 200_000;
const redacted = '[REDACTED]';

/** Texts that look like a secret, although nobody has said that they are one. The order counts. */
const telltales: [RegExp, string][] = [
  [/\bBearer\s+[^\s"'<>]+/gi, `Bearer ${redacted}`],
  // A signed token begins with encoded JSON. Matching all of its parts could take seconds on a hostile page's text.
  [/\beyJ[\w.-]+/g, redacted],
  [
    /((?:password|passwd|token|cookie|authorization|api_key|api-key|apikey)\s*[:=]\s*)[^\s"'<>]+/gi,
    `$1${redacted}`,
  ],
];

/** Remembers every value that must not leave a page, and takes them out of what does. */
export class SecretRedactor {
  readonly #secrets = new Set<string>();
  #total = 0;
  #pattern: RegExp | undefined;
  #isIncomplete = false;

  remember(value: string): void {
    if (!value) return;
    if (value.length > longestValue) throw notSafe();
    for (const form of secretForms(value)) this.#add(form);
  }

  /**
   * If there is no room for another secret, the run types it all the same, but nothing of the page gets out any more.
   */
  rememberTyped(value: string): void {
    try {
      this.remember(value);
    } catch {
      this.#isIncomplete = true;
    }
  }

  /** The longest first, so that none is cut in two by another. */
  secrets(): string[] {
    if (this.#isIncomplete) throw notSafe();
    return [...this.#secrets].sort((one, other) => other.length - one.length);
  }

  text(value: string): string {
    assertShort(value);
    const secrets = this.#compile();
    let safe = secrets ? value.replace(secrets, redacted) : value;
    for (const [form, replacement] of telltales) safe = safe.replace(form, replacement);
    assertShort(safe);
    return safe;
  }

  #add(form: string): void {
    if (this.#secrets.has(form)) return;
    if (this.#secrets.size >= mostSecrets || this.#total + form.length > longestTotal) throw notSafe();
    this.#secrets.add(form);
    this.#total += form.length;
    this.#pattern = undefined;
  }

  #compile(): RegExp | undefined {
    const secrets = this.secrets();
    if (secrets.length > 0) this.#pattern ??= new RegExp(secrets.map(escapePattern).join('|'), 'g');
    return this.#pattern;
  }
}

const notSafe = () => new LocalWebBoundaryError('OUTPUT_NOT_SAFE');

function assertShort(text: string): void {
  if (text.length > longestText) throw notSafe();
}
