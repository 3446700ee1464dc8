/*
 * Picks a shell, builds, starts the service and devices that the run needs, and waits for the
 * application to end before it stops them. What each part wants the application to know is
 * gathered in one reach object, which both shells are started with. The profile folder is shared
 * by all steps and outlives the run, so stored sessions and installed helpers carry over to the
 * next one.
 */
import { join, resolve } from 'node:path';
import { buildIfChanged } from '../build/build-if-changed.ts';
import { installAutomationServer, removeAutomationServer } from '../devices/automation-server/install.ts';
import { startDevices } from '../devices/devices.ts';
import { pixel } from '../devices/sample-phones.ts';
import { people } from '../service/sample/people.ts';
import { launchShell } from '../shell/launch.ts';
import type { Presence } from '../shell/options.ts';
import { profileLayout } from '../shell/profile-layout.ts';
import { deskAccount } from '../tested-site/counter.ts';
import { type Choice, chooseShell } from './choose-shell.ts';
import { developmentService } from './development-service.ts';
import { keepPicture } from './keep-picture.ts';
import { needChromium } from './need-chromium.ts';
import { type Reach, reachService } from './reach-service.ts';
import { runElectron } from './run-electron.ts';
import { hasStoredSession, storeSession } from './store-session.ts';
import { webRunBrowser } from './web-run-browser.ts';

const root = resolve(import.meta.dirname, '../..');
const profile = join(root, '.profile');
const account = `its desk opens for ${deskAccount.username}, password ${deskAccount.password}`;

/** Builds the application where needed and runs it, with the stand-in service unless another server is named. */
export async function runApplication(environment: NodeJS.ProcessEnv = {}): Promise<void> {
  const choice = chooseShell();
  console.log(`Running on ${choice.shell === 'electron' ? 'Electron' : 'Chromium'}, as ${choice.why}`);
  // Ends the process when no browser can be had, so it comes before the build and before anything
  // is started that would have to be stopped.
  if (choice.shell === 'stand-in') needChromium();
  await buildIfChanged();

  const { VOSTREL_SERVER_URL, VOSTREL_DEVICES } = process.env;
  const service = VOSTREL_SERVER_URL ? undefined : await developmentService(profile);
  console.log(`Server: ${service ? `${service.origin} (stand-in, data in ${profile})` : VOSTREL_SERVER_URL}`);
  if (service) console.log(`Site for web tests: ${service.testedSite} (${account})`);
  const reach: Reach = service
    ? reachService(service)
    : { environment: {}, modules: [], chromiumSwitches: [] };
  const isUnseen = choice.shell === 'stand-in' && choice.presence === 'headless';
  // Where nobody can press the button of the login gate, the picture shows the application at work.
  if (isUnseen && service?.control && !hasStoredSession(profile)) {
    // Must happen before the launch, so that the application finds the session when it starts. A
    // service that belongs to another run has no control, and then nobody is signed in.
    storeSession(profile, { origin: service.origin, control: service.control }, 'seoyeon');
    console.log(`Signed in: ${people.seoyeon.name}, as nobody can do so without a display`);
  }
  const devices = VOSTREL_DEVICES === 'real' ? undefined : await startDevices(profile, [pixel]);
  const { userData } = profileLayout(profile);
  // The profile may still hold the automation server of an earlier run, so a run on real devices
  // takes it out.
  if (devices) installAutomationServer(userData);
  else removeAutomationServer(userData);
  console.log(`Devices: ${devices ? `${pixel.model} (stand-in)` : 'those of this computer'}`);
  // Later sources win: a variable that the caller passes overrides the browser's, the devices' and
  // the service's.
  Object.assign(reach.environment, devices?.environment, webRunBrowser(), environment);

  // The application hears the terminal's signal too and quits in its own way.
  process.on('SIGINT', () => {});
  // Sets the code instead of exiting, as the service and the devices still have to stop
  // afterwards. They stop only now because the application uses them until its end.
  process.exitCode = await run(choice, reach);
  await Promise.all([service?.stop(), devices?.stop()]);
}

async function run(choice: Choice, reach: Reach): Promise<number> {
  // An undefined code means that Electron never got going, while 0 is a proper end and must not
  // lead to a second run. The fallback takes a window, since on Linux Electron is chosen only
  // where there is a display.
  if (choice.shell === 'stand-in') return runStandIn(choice.presence, reach);
  const code = await runElectron(choice.program, reach, profile);
  if (code !== undefined) return code;
  console.log('Running on Chromium instead');
  return runStandIn('window', reach);
}

async function runStandIn(presence: Presence, reach: Reach): Promise<number> {
  needChromium();
  const { controls, ended } = launchShell({
    ...reach,
    profile,
    presence,
    main: join(root, 'dist/main/index.mjs'),
    applicationFolder: root,
  });
  if (presence === 'headless') keepPicture(controls, join(profile, 'window.png'));
  // An end without a code counts as a failure: null becomes 1, while 0 stays 0.
  return (await ended) ?? 1;
}
