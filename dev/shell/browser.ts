import { Chromium, type PageTarget } from './chromium/chromium.ts';
import { options } from './options.ts';
import { profileLayout } from './profile-layout.ts';

/** Pages that the application did not open itself: what a page tried to open, or what a test opens. */
const strayPages: ((target: PageTarget) => boolean)[] = [];
let browser: Chromium | undefined;

/** The one browser behind all windows, started when first needed. */
export function theBrowser(): Chromium {
  browser ??= new Chromium(
    {
      folder: profileLayout(options.profile).chromium,
      headless: options.presence !== 'window',
      locale: options.locale,
      switches: options.chromiumSwitches,
      isDriven: options.presence === 'test',
    },
    (target) => {
      if (!strayPages.some((takes) => takes(target))) void resume(target);
    },
  );
  return browser;
}

/** Lets somebody take a page before it loads anything. */
export function onStrayPage(takes: (target: PageTarget) => boolean): void {
  strayPages.push(takes);
}

/** Lets a page that is set up go on. */
export async function resume({ session }: PageTarget): Promise<void> {
  // The page may have been closed meanwhile.
  await session.send('Runtime.runIfWaitingForDebugger').catch(() => {});
}

export async function closeBrowser(): Promise<void> {
  await browser?.close();
}
