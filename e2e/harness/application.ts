import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import type { Phone } from '../../dev/devices/adb/phones.ts';
import { installAutomationServer } from '../../dev/devices/automation-server/install.ts';
import { type Devices, startDevices } from '../../dev/devices/devices.ts';
import { reachService } from '../../dev/run/reach-service.ts';
import { storeSession } from '../../dev/run/store-session.ts';
import { webRunBrowser } from '../../dev/run/web-run-browser.ts';
import type { Person } from '../../dev/service/sample/people.ts';
import { type Service, type ServiceOptions, startService } from '../../dev/service/service.ts';
import { launchShell, type RemoteControls } from '../../dev/shell/launch.ts';
import type { ShellOptions } from '../../dev/shell/options.ts';
import { profileLayout } from '../../dev/shell/profile-layout.ts';
import { drivePages } from '../../dev/test/drive-pages.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import { startTestedSite, type TestedSite } from '../../dev/tested-site/site.ts';
import { automationPortOf } from './automation-port.ts';

const root = join(import.meta.dirname, '../..');
const locales = { ko: 'ko-KR', en: 'en-US', ja: 'ja-JP' };

export type StartOptions = {
  /** A service that runs already and goes on, or how to start one that ends with the application. */
  service?: Service | ServiceOptions;
  /** Who is signed in from the first moment; without it the login gate shows. */
  signedIn?: Person;
  /** A folder that outlives the application, for a test that starts it again. */
  profile?: string;
  language?: keyof typeof locales;
  /** The phones that are plugged in from the first moment; none without it. */
  devices?: Phone[];
  /**
   * Whether the automation engine is installed. Its sessions open a sample app on the phones. With `appium` it is the
   * real Appium server.
   */
  automationEngine?: boolean | 'appium';
  environment?: NodeJS.ProcessEnv;
} & Partial<
  Pick<ShellOptions, ApplicationFiles | 'display' | 'packaged' | 'platform' | 'darkTheme' | 'pageScript'>
>;
/** Those of another build than the one in `dist`. */
type ApplicationFiles = 'main' | 'applicationFolder' | 'resourcesFolder';

export type Application = {
  /** The main window's page. */
  page: Page;
  /** Stands for the person, the system and the desktop around the application. */
  desktop: RemoteControls;
  service: Service;
  devices: Devices;
  /** What the sample's web tests run on, unless the service ran already. */
  testedSite: TestedSite;
  /** Where its automation server answers. */
  automationServer: string;
  /** Finds the main window's page again after its process was killed. */
  reconnect(): Promise<Page>;
  /** Starts the application a second time beside the first and waits for that process to end. */
  startAgain(): Promise<number | null>;
  /** Has the application end properly, whatever text it holds, or kills it. */
  stop(how?: 'quit' | 'kill'): Promise<void>;
};

/** Starts the compiled application with a service, a profile and ports of its own. */
export async function openApplication(options: StartOptions = {}): Promise<Application> {
  const {
    signedIn,
    language = 'en',
    environment,
    service: wanted,
    devices: phones,
    automationEngine,
    ...shellOptions
  } = options;
  const testedSite = await startTestedSite();
  const service = isRunning(wanted)
    ? wanted
    : await startService({ testedSite: testedSite.origin, ...wanted });
  const profile = options.profile ?? mkdtempSync(join(tmpdir(), 'vostrel-journey-'));
  if (signedIn) storeSession(profile, service, signedIn);

  const devices = await startDevices(profile, phones);
  const automationPort = await automationPortOf(profile);
  if (automationEngine) {
    const server = automationEngine === 'appium' ? 'appium' : 'stand-in';
    installAutomationServer(profileLayout(profile).userData, server);
  }
  const reach = reachService(service);
  const launchOptions = {
    ...reach,
    main: join(root, 'dist/main/index.mjs'),
    applicationFolder: root,
    ...shellOptions,
    environment: {
      ...reach.environment,
      ...devices.environment,
      ...webRunBrowser(),
      VOSTREL_AUTOMATION_PORT: String(automationPort),
      ...environment,
    },
    profile,
    locale: locales[language],
    pageScript: `${options.pageScript ?? ''};
      localStorage.getItem('vostrel-language') ?? localStorage.setItem('vostrel-language', '${language}')`,
  };
  const { controls: desktop, ended, kill } = launchShell(launchOptions);

  let browser: Browser | undefined;
  async function connect(): Promise<Page> {
    await browser?.close();
    const pages = await drivePages(desktop);
    browser = pages.browser;
    const page = pages.context.pages()[0] ?? (await pages.context.waitForEvent('page'));
    findOnlySeenTexts(page);
    return page;
  }

  async function end(how: 'quit' | 'kill'): Promise<void> {
    if (how === 'kill') kill();
    else await desktop.terminate().catch(() => {});
    await ended;
    await browser?.close();
    await Promise.all([devices.stop(), testedSite.stop()]);
    if (!isRunning(wanted)) await service.stop();
    if (!options.profile) removeFolder(profile);
  }

  let ending: Promise<void> | undefined;
  const application: Application = {
    page: await connect(),
    desktop,
    service,
    devices,
    testedSite,
    automationServer: `http://127.0.0.1:${automationPort}`,
    async reconnect() {
      application.page = await connect();
      return application.page;
    },
    startAgain: () => launchShell(launchOptions).ended,
    stop(how = 'quit') {
      ending ??= end(how);
      return ending;
    },
  };
  return application;
}

function isRunning(service: Service | ServiceOptions | undefined): service is Service {
  return service !== undefined && 'origin' in service;
}

/** What is only read out repeats texts that are seen, for a moment that a slow machine meets and a quick one doesn't. */
function findOnlySeenTexts(page: Page): void {
  const findText = page.getByText.bind(page);
  const seen = page.locator(':not(.vostrel-announcements *)');
  page.getByText = (...wanted) => findText(...wanted).and(seen);
}
