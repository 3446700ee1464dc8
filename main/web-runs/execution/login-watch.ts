import type { Page } from 'playwright-core';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebLocator } from '../../../shared/contracts/web-runs/web-script.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { LoginPrivacyGate } from '../page/login-privacy-gate.ts';
import { resolveLocator } from '../page/resolve-locator.ts';
import type { RunControl } from './run-control.ts';

const oneTimeCode = 'input[autocomplete="one-time-code"],input[name="otp"],input[name="mfa"]';
/** One that only watches shows a badge, or nothing, and belongs to a form or its button. Its puzzle is another frame. */
const silentCaptcha = 'button,input,form,[data-size="invisible"],[src*="/anchor?"][src*="size=invisible"]';
const captcha = `:is(iframe[title*="CAPTCHA" i],iframe[src*="recaptcha"],iframe[src*="hcaptcha"],[data-sitekey]):not(${silentCaptcha})`;
const password = 'input[type="password"]';

/** Knows whether the page may show a login. As long as it may, nothing of the page gets out. */
export class LoginWatch {
  readonly #page: Page;
  readonly #privacy: LoginPrivacyGate;
  readonly #control: RunControl;
  readonly #credentialTargets: WebLocator[];
  readonly #actionTimeoutMs: number;
  #isComplete = false;

  constructor(input: {
    page: Page;
    privacy: LoginPrivacyGate;
    control: RunControl;
    /** Where a stored login is typed in. */
    credentialTargets: WebLocator[];
    actionTimeoutMs: number;
  }) {
    this.#page = input.page;
    this.#privacy = input.privacy;
    this.#control = input.control;
    this.#credentialTargets = input.credentialTargets;
    this.#actionTimeoutMs = input.actionTimeoutMs;
  }

  get isComplete(): boolean {
    return this.#isComplete;
  }

  enterLogin(): void {
    if (this.#control.signal.aborted) return;
    this.#isComplete = false;
    this.#privacy.enterLogin();
  }

  async checkLoginAndChallenges(): Promise<void> {
    await this.#control.assertAuthority();
    const endsAt = performance.now() + this.#actionTimeoutMs;
    // Many pages go on by themselves, such as those after a login. Then the next one is looked at, too.
    while (!(await this.#checkPage()) && performance.now() < endsAt);
  }

  /** Returns whether the page has stayed until it was known. */
  async #checkPage(): Promise<boolean> {
    // The driver waits for a page that hangs as long as it does.
    if (await raceAbort(timeLimit(this.#actionTimeoutMs), () => this.#isLoginVisible())) {
      if (this.#isComplete) this.enterLogin();
    } else if (!this.#isComplete && this.#page.url().startsWith('http')) {
      try {
        await this.#privacy.completeLogin(() => true);
      } catch (error) {
        if (error instanceof LocalWebBoundaryError && error.code === 'OUTPUT_SUPERSEDED') return false;
        throw error;
      }
      this.#isComplete = true;
    }
    return true;
  }

  /** Fails if the page wants something that only a person can do. */
  async assertNoChallenge(): Promise<void> {
    const [wantsCode, wantsPerson] = await Promise.all(
      [oneTimeCode, captcha].map((selector) => this.#isAnyVisible(selector)),
    );
    if (wantsCode) throw new LocalWebBoundaryError('MFA_UNSUPPORTED');
    if (wantsPerson) throw new LocalWebBoundaryError('CAPTCHA_UNSUPPORTED');
  }

  async #isLoginVisible(): Promise<boolean> {
    // Both at once, as every step does this twice.
    const [wantsPassword] = await Promise.all([this.#isAnyVisible(password), this.assertNoChallenge()]);
    return wantsPassword || this.#isCredentialFieldVisible();
  }

  async #isCredentialFieldVisible(): Promise<boolean> {
    for (const target of this.#credentialTargets) {
      const field = await resolveLocator(this.#page, target, { isTyped: true });
      if ((await field.count()) > 0) return true;
    }
    return false;
  }

  async #isAnyVisible(selector: string): Promise<boolean> {
    return (await this.#page.locator(selector).filter({ visible: true }).count()) > 0;
  }
}
