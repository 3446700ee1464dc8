import { createHash, randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { addressBarPages } from './chromium.ts';
import { findChromium } from './find-chromium.ts';

const folder = fileURLToPath(new URL('../../../node_modules/.cache/browsers', import.meta.url));

/**
 * The browser for web runs. Chromium would load the pages of an address bar that nobody sees, a third of all work of a
 * short run. What switches them off has to join the driver's own list, as the browser heeds only the last one.
 */
export function findWebRunBrowser(): string | undefined {
  const browser = findChromium();
  if (!browser || process.platform === 'win32') return browser;
  const script = `#!/bin/sh
for argument; do
  shift
  case "$argument" in --disable-features=*) argument="$argument,${addressBarPages}" ;; esac
  set -- "$@" "$argument"
done
exec '${browser.replaceAll("'", `'\\''`)}' "$@"
`;
  const path = join(folder, createHash('sha256').update(script).digest('hex').slice(0, 16));
  if (!existsSync(path)) {
    mkdirSync(folder, { recursive: true });
    const draft = `${path}-${randomUUID()}`;
    writeFileSync(draft, script, { mode: 0o755 });
    renameSync(draft, path);
  }
  return path;
}
