import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { findChromium } from '../shell/chromium/find-chromium.ts';

/** Makes sure that there is a browser to run on; installs it where that can be done without asking. */
export function needChromium(): void {
  if (findChromium()) return;
  if (existsSync('/etc/debian_version') && process.getuid?.() === 0) {
    console.log('Installing Chromium');
    const environment = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    const install = 'install --yes --no-install-recommends';
    // Not every Debian has the last one, without which journeys only take longer.
    const steps = ['update', `${install} chromium fonts-noto-cjk`, `${install} chromium-headless-shell`];
    for (const step of steps) spawnSync('apt-get', step.split(' '), { stdio: 'inherit', env: environment });
  }
  if (findChromium()) return;
  console.error('Chromium or Google Chrome is needed. Install one of them, or name it in CHROMIUM_PATH.');
  process.exit(1);
}
