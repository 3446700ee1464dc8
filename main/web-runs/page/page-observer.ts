import type { BrowserContext, CDPSession, Page } from 'playwright-core';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { MAX_EVIDENCE_BYTES } from '../../../shared/contracts/web-runs/web-evidence.ts';
import type { WebLocator } from '../../../shared/contracts/web-runs/web-script.ts';
import type { AuthorityPurpose } from '../execution/web-execution.ts';
import { blackenedStyle, blackenTexts } from './blacken-texts.ts';
import { findTokens } from './find-tokens.ts';
import { LoginPrivacyGate } from './login-privacy-gate.ts';
import type { ObservationRegistry } from './observation-registry.ts';
import { partOf } from './own-world.ts';
import { readPageTexts } from './read-page-texts.ts';
import { resolveLocator } from './resolve-locator.ts';
import { SecretRedactor } from './secret-redactor.ts';
import { findShownSecrets, type SiteValues } from './site-secrets.ts';
import { tokenTexts } from './token-texts.ts';
import type { ObservedTarget, WebObservation } from './web-observation.ts';

const mostTargets = 100;

/** Whatever may show more than its text says. */
const opaqueElements = 'input,textarea,select,[contenteditable],iframe,canvas,video,img,svg,object,embed';

/** Takes away the pictures and texts that come from a page's styles; no mask would find them. */
const captureStyle = `
  * { background-image: none !important; border-image: none !important; list-style: none !important; }
  *::before, *::after, *::marker { content: none !important; }
`;

/** Looks at a run's page and tells nothing that could open an account. */
export class PageObserver {
  readonly redactor = new SecretRedactor();
  readonly privacy: LoginPrivacyGate;
  readonly #page: Page;
  readonly #context: BrowserContext;
  readonly #registry: ObservationRegistry;
  readonly #assertCurrent: (purpose: AuthorityPurpose) => Promise<void>;
  #protocol: Promise<CDPSession> | undefined;

  constructor(input: {
    page: Page;
    context: BrowserContext;
    registry: ObservationRegistry;
    assertCurrent: (purpose: AuthorityPurpose) => Promise<void>;
  }) {
    this.#page = input.page;
    this.#context = input.context;
    this.#registry = input.registry;
    this.#assertCurrent = input.assertCurrent;
    this.privacy = new LoginPrivacyGate(() => input.assertCurrent('OBSERVE'));
  }

  observe(targets: WebLocator[]): Promise<WebObservation> {
    return this.privacy.read(async () => {
      const aria = await this.#page.locator('body').ariaSnapshot({ timeout: 2000 });
      this.#rememberShown(await this.#readSiteValues(), [aria]);
      const observed: ObservedTarget[] = [];
      for (const target of targets.slice(0, mostTargets)) observed.push(await this.#observeTarget(target));
      return {
        schemaVersion: 1,
        revision: this.#registry.revision,
        origin: new URL(this.#page.url()).origin,
        aria: this.redactor.text(aria),
        targets: observed,
      };
    });
  }

  async screenshot(): Promise<Buffer> {
    await this.#assertCurrent('EVIDENCE');
    const png = await this.privacy.read(async () => {
      const values = await this.#readSiteValues();
      await this.#rememberPage(values);
      const secrets = this.redactor.secrets();
      const texts = [
        ...secrets.map((text) => this.#page.getByText(text)),
        partOf(this.#page.locator(':root'), tokenTexts, String(findTokens)),
      ];
      await blackenTexts(this.#page, texts);
      const picture = await this.#page.screenshot({
        type: 'png',
        timeout: 3000,
        animations: 'disabled',
        caret: 'hide',
        mask: [this.#page.locator(opaqueElements), ...texts],
        maskColor: '#000000',
        style: captureStyle + blackenedStyle,
      });
      // What the page has begun to show meanwhile was not covered.
      await this.#rememberPage(values);
      if (this.redactor.secrets().length > secrets.length)
        throw new LocalWebBoundaryError('OUTPUT_SUPERSEDED');
      return picture;
    });
    if (png.length > MAX_EVIDENCE_BYTES) throw new LocalWebBoundaryError('OUTPUT_NOT_SAFE');
    await this.#assertCurrent('EVIDENCE');
    return png;
  }

  /** Fails if the page shows a secret where it cannot be covered. */
  async #rememberPage(values: SiteValues): Promise<void> {
    const { shown, outOfReach } = await readPageTexts(await this.#openProtocol());
    this.#rememberShown(values, shown);
    const uncovered = outOfReach.join('').toLowerCase();
    if (this.redactor.secrets().some((secret) => uncovered.includes(secret.toLowerCase()))) {
      throw new LocalWebBoundaryError('OUTPUT_NOT_SAFE');
    }
  }

  #rememberShown(values: SiteValues, shown: string[]): void {
    for (const secret of findShownSecrets(values, shown)) this.redactor.remember(secret);
  }

  async #readSiteValues(): Promise<SiteValues> {
    const { searchParams, hash, origin } = new URL(this.#page.url());
    const protocol = await this.#openProtocol();
    const stored: string[] = [];
    for (const isLocalStorage of [true, false]) {
      const { entries } = await protocol.send('DOMStorage.getDOMStorageItems', {
        storageId: { securityOrigin: origin, isLocalStorage },
      });
      stored.push(...entries.map(([, value = '']) => value));
    }
    const cookies = await this.#context.cookies();
    return { cookies, address: [...searchParams.values(), hash.slice(1)], stored };
  }

  #openProtocol(): Promise<CDPSession> {
    this.#protocol ??= this.#context.newCDPSession(this.#page);
    return this.#protocol;
  }

  async #observeTarget(target: WebLocator): Promise<ObservedTarget> {
    const locator = await resolveLocator(this.#page, target);
    return {
      ...this.#registry.observe(target),
      by: target.by,
      name: this.redactor.text(target.by === 'role' ? target.name : target.value),
      visible: (await locator.count()) === 1,
    };
  }
}
