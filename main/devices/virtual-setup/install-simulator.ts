/*
 * Takes a Mac from an installed Xcode to a simulator of the newest iOS. The developer folder is
 * settled first, because each later tool is run with it; then come the first launch, the download
 * of iOS and the creation of the simulator. What is already done is detected and left out, so the
 * installation can be repeated. Failures of the tools and a refused consent pass through to the
 * caller.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { ToolHost } from '../tools/sdk-folder.ts';
import { administratorScript, quoteForShell } from './administrator-script.ts';
import { SetupFailure } from './setup-failure.ts';
import type { SetupSteps, ToolOptions } from './setup-steps.ts';
import { hasSimulator, newestIosRuntime, SimulatorListing } from './simulator-listing.ts';

const defaultFolder = '/Applications/Xcode.app/Contents/Developer';
const xcrun = '/usr/bin/xcrun';

/** Runs a tool with the Xcode that was chosen. */
type RunTool = (program: string, ...args: string[]) => Promise<string>;

/** Makes Xcode ready to use, installs the newest iOS and creates a simulator for it. */
export async function installSimulator(steps: SetupSteps, host: ToolHost): Promise<void> {
  if (host.platform !== 'darwin') throw new SetupFailure('UNSUPPORTED_HOST');
  const selected = await findSelectedFolder(steps, host);
  const folder = selected ?? defaultFolder;
  const xcodebuild = join(folder, 'usr/bin/xcodebuild');
  if (!existsSync(xcodebuild)) throw new SetupFailure('XCODE_REQUIRED');

  // The tools use this folder even while the system has another one selected, or none.
  const options: ToolOptions = { environment: { DEVELOPER_DIR: folder } };
  const run: RunTool = (program, ...args) => steps.run(program, args, options);
  await completeFirstLaunch(steps, run, folder, xcodebuild);
  if (!selected) {
    steps.enter('AUTHORIZING');
    // Only the program is quoted by administratorScript, so the folder has to be quoted here.
    const script = administratorScript('/usr/bin/xcode-select', '--switch', quoteForShell(folder));
    await run('/usr/bin/osascript', '-e', script);
  }
  steps.enter('DOWNLOADING');
  await run(xcodebuild, '-downloadPlatform', 'iOS');
  steps.enter('CREATING');
  await createSimulator(run);
}

/** The developer folder in use, unless there is no Xcode in it. */
async function findSelectedFolder(steps: SetupSteps, { environment }: ToolHost): Promise<string | undefined> {
  const named =
    environment.DEVELOPER_DIR || (await steps.run('/usr/bin/xcode-select', ['-p']).catch(() => ''));
  // A cancelled call also ends in the empty string above, and without this line it would pass for
  // a missing selection.
  steps.signal.throwIfAborted();
  // A path to the app becomes its developer folder: /Applications/Xcode.app gives
  // /Applications/Xcode.app/Contents/Developer. Trimming comes first, as a line break at the end
  // would keep the pattern from matching.
  const folder = named.trim().replace(/\.app$/, '.app/Contents/Developer');
  return folder && existsSync(join(folder, 'usr/bin/xcodebuild')) ? folder : undefined;
}

async function completeFirstLaunch(
  steps: SetupSteps,
  run: RunTool,
  folder: string,
  xcodebuild: string,
): Promise<void> {
  const check = () => run(xcodebuild, '-checkFirstLaunchStatus');
  try {
    await check();
    return;
  } catch {
    // Any other failure of the check counts as a first launch that is still due.
    steps.signal.throwIfAborted();
  }
  // From Contents/Developer this leads to Contents/Resources.
  const license = join(folder, '../Resources/en.lproj/License.rtf');
  await steps.consent(await run('/usr/bin/textutil', '-convert', 'txt', '-stdout', license));
  steps.enter('AUTHORIZING');
  await run('/usr/bin/osascript', '-e', administratorScript(xcodebuild, '-runFirstLaunch'));
  // Here a failure is not caught, so a first launch that had no effect ends the installation.
  await check();
}

async function createSimulator(run: RunTool): Promise<void> {
  const listing = SimulatorListing.parse(JSON.parse(await run(xcrun, 'simctl', 'list', '--json')));
  const runtime = newestIosRuntime(listing);
  // A runtime that lists its own device types limits the choice to them; otherwise all known types
  // are searched.
  const deviceTypes = runtime?.supportedDeviceTypes ?? listing.devicetypes;
  const iphone = deviceTypes.find(({ name }) => name.startsWith('iPhone'));
  if (!runtime || !iphone) throw new SetupFailure('INSTALL_FAILED');

  const name = `Vostrel iPhone ${runtime.version}`;
  // The name holds the version, as in Vostrel iPhone 17.10, so a repeated run finds its simulator
  // and creates no second one.
  if (!hasSimulator(listing, runtime.identifier, name))
    await run(xcrun, 'simctl', 'create', name, iphone.identifier, runtime.identifier);
  // The first listing is older than the creation, so only a new one can prove that the simulator
  // is there and available.
  const present = await run(xcrun, 'simctl', 'list', 'devices', 'available', '--json');
  if (!hasSimulator(SimulatorListing.parse(JSON.parse(present)), runtime.identifier, name))
    throw new SetupFailure('INSTALL_FAILED');
}
