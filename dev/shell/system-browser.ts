import { resume, theBrowser } from './browser.ts';
import { options } from './options.ts';

type Behaviour = 'signs in' | 'ignores' | 'fails';

/**
 * Where addresses go that the application hands to the system. With a display that is a real browser window;
 * without one it makes the one click that signs in, on the person whose entry holds `person`.
 */
export const systemBrowser = {
  opened: [] as string[],
  behaviour: 'signs in' as Behaviour,
  person: '',

  async open(address: string): Promise<void> {
    systemBrowser.opened.push(address);
    if (systemBrowser.behaviour === 'fails') throw new Error('No browser could be opened');
    if (options.presence === 'window') {
      await theBrowser().browser.send('Target.createTarget', { url: address, newWindow: true });
      return;
    }
    const isSignIn = new URL(address).searchParams.has('code_challenge');
    if (options.presence === 'headless')
      console.log(isSignIn ? `No display: signing in at ${address}` : `No display to open ${address}`);
    if (isSignIn && systemBrowser.behaviour === 'signs in') void signIn(address, systemBrowser.person);
  },
};

async function signIn(address: string, person: string): Promise<void> {
  const { browser } = theBrowser();
  // Of its own, as the system browser shares nothing with the application's pages.
  const { browserContextId } = await browser.send('Target.createBrowserContext');
  const page = await theBrowser().openPage(address, { contextId: browserContextId });
  const { session } = page;
  const isOver = new Promise<void>((resolve) => {
    session.on('Page.frameNavigated', ({ frame }) => {
      if (new URL(frame.url).searchParams.has('result')) resolve();
    });
  });
  const click = `() => [...document.links].find((link) => link.textContent.includes(${JSON.stringify(person)}))?.click()`;
  void session.send('Page.enable');
  // Whoever drives the application's pages takes this one too, and may have let it load already.
  void session.send('Page.addScriptToEvaluateOnNewDocument', {
    source: `document.readyState === 'loading' ? addEventListener('DOMContentLoaded', ${click}) : (${click})()`,
    runImmediately: true,
  });
  await resume(page);
  await isOver;
  await browser.send('Target.disposeBrowserContext', { browserContextId });
}
