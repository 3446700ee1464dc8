import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync, writeFileSync } from 'node:fs';
import { stripTypeScriptTypes } from 'node:module';
import { join, resolve } from 'node:path';
import { buildIfChanged } from '../build/build-if-changed.ts';
import { launchShell } from '../shell/launch.ts';
import { type Choice, chooseShell } from './choose-shell.ts';
import { developmentService } from './development-service.ts';
import { keepPicture } from './keep-picture.ts';
import { needChromium } from './need-chromium.ts';
import { type Reach, reachService } from './reach-service.ts';

const root = resolve(import.meta.dirname, '../..');
const profile = join(root, '.profile');

/** Builds the application where needed and runs it, with the stand-in service unless another server is named. */
export async function runApplication(environment: NodeJS.ProcessEnv = {}): Promise<void> {
  const choice = chooseShell();
  console.log(`Running on ${choice.shell === 'electron' ? 'Electron' : 'Chromium'}, as ${choice.why}`);
  await buildIfChanged();

  const { VOSTREL_SERVER_URL } = process.env;
  const service = VOSTREL_SERVER_URL ? undefined : await developmentService(profile);
  console.log(`Server: ${service ? `${service.origin} (stand-in, data in ${profile})` : VOSTREL_SERVER_URL}`);
  const reach: Reach = service
    ? reachService(service)
    : { environment: {}, modules: [], chromiumSwitches: [] };
  Object.assign(reach.environment, environment);

  // The application hears the terminal's signal too and quits in its own way.
  process.on('SIGINT', () => {});
  await (choice.shell === 'electron' ? runElectron(choice.program, reach) : runStandIn(choice, reach));
  await service?.stop();
}

async function runStandIn({ presence }: Extract<Choice, { shell: 'stand-in' }>, reach: Reach): Promise<void> {
  needChromium();
  const { controls, ended } = launchShell({
    ...reach,
    profile,
    presence,
    main: join(root, 'dist/main/index.js'),
    applicationFolder: root,
  });
  if (presence === 'headless') keepPicture(controls, join(profile, 'window.png'));
  await ended;
}

async function runElectron(program: string, { environment, chromiumSwitches }: Reach): Promise<void> {
  // Electron loads plain JavaScript only.
  const trust = join(profile, 'trust.mjs');
  writeFileSync(trust, stripTypeScriptTypes(readFileSync(join(root, 'dev/service/trust.ts'), 'utf8')));
  const application = spawn(
    program,
    ['--require', trust, root, `--user-data-dir=${join(profile, 'electron')}`, ...chromiumSwitches],
    { stdio: 'inherit', env: { ...process.env, ...environment } },
  );
  await once(application, 'exit');
}
