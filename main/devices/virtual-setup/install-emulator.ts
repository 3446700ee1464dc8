import { join } from 'node:path';
import { sdkFolder, type ToolHost } from '../tools/sdk-folder.ts';
import { provideCommandLineTools } from './command-line-tools.ts';
import { findJava } from './find-java.ts';
import { SetupFailure } from './setup-failure.ts';
import type { SetupSteps } from './setup-steps.ts';
import { pickSystemImages } from './system-images.ts';

type EmulatorOptions = { host: ToolHost; architecture: string; repository: string };

/** Installs the newest Android with all that it needs, and creates an emulator for it. */
export async function installEmulator(steps: SetupSteps, options: EmulatorOptions): Promise<void> {
  const { architecture, host, repository } = options;
  const sdk = sdkFolder(host);
  const javaHome = findJava(host);
  const environment = { JAVA_HOME: javaHome, ANDROID_HOME: sdk, ANDROID_SDK_ROOT: sdk };
  const tools = await provideCommandLineTools(steps, {
    sdk,
    repository,
    platform: host.platform,
    architecture,
  });
  const run = (tool: string, args: string[], more = {}) =>
    steps.run(join(tools, 'bin', tool), args, { environment, ...more });

  steps.enter('PREPARING');
  const abi = architecture === 'arm64' ? 'arm64-v8a' : 'x86_64';
  const listing = await run('sdkmanager', [`--sdk_root=${sdk}`, '--list', '--channel=0']);
  const [image] = pickSystemImages(listing, abi);
  if (!image) throw new SetupFailure('TOOLS_UNAVAILABLE');

  steps.enter('DOWNLOADING');
  const packages = ['platform-tools', 'emulator', image.package];
  await run('sdkmanager', [`--sdk_root=${sdk}`, ...packages], { asksForConsent: true });

  steps.enter('CREATING');
  const name = `Vostrel_API_${image.apiLevel}_${abi}`;
  if (!hasLine(await run('avdmanager', ['list', 'avd', '-c']), name)) {
    // Without a device its screen has 320 x 640 pixels. This one is known to all versions of the tools.
    const emulator = ['--name', name, '--package', image.package, '--device', 'pixel'];
    const create = (...options: string[]) => run('avdmanager', ['create', 'avd', ...emulator, ...options]);
    // An interrupted creation leaves files that keep a new one from succeeding unless it is forced.
    await create().catch(() => create('--force'));
  }
  const emulators = await steps.run(join(sdk, 'emulator/emulator'), ['-list-avds'], { environment });
  if (!hasLine(emulators, name)) throw new SetupFailure('INSTALL_FAILED');
}

function hasLine(output: string, line: string): boolean {
  return output.split('\n').some((text) => text.trim() === line);
}
