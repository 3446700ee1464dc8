import { createHash } from 'node:crypto';
import type { Plugin, Rollup } from 'vite';

const pictures = 'https: http://localhost:* http://127.0.0.1:* data: blob:';

/**
 * What a built page may load. Text of others that slipped in as markup runs no script, and a picture or film cannot
 * name a file: Windows would sign in to the computer that `file://computer/picture.png` names. Scripts are named by
 * their content, as every file of the computer counts as the page's own. A worker comes out of such a script.
 */
const policyOf = (scripts: string[]) =>
  [
    `script-src ${scripts.map((hash) => `'${hash}'`).join(' ')}`,
    'worker-src blob:',
    `img-src ${pictures}`,
    `media-src ${pictures}`,
    "object-src 'none'",
    "frame-src 'none'",
    "base-uri 'none'",
  ].join('; ');

const hashOf = (text: string) => `sha256-${createHash('sha256').update(text).digest('base64')}`;

/** Puts the policy into every built page; the development server's pages need scripts of their own. */
export function pagePolicy(): Plugin {
  return {
    name: 'vostrel-page-policy',
    apply: 'build',
    generateBundle: {
      // Only then the scripts are what will be written.
      order: 'post',
      handler(_options, bundle) {
        const head = headOf(bundle);
        for (const file of Object.values(bundle)) {
          if (file.type === 'asset' && file.fileName.endsWith('.html'))
            file.source = String(file.source).replace('<head>', `<head>${head}`);
        }
      },
    },
  };
}

/** The policy, and the map by which the browser knows the content of each script that a page loads, also later. */
function headOf(bundle: Rollup.OutputBundle): string {
  const integrity: Record<string, string> = {};
  for (const file of Object.values(bundle))
    if (file.type === 'chunk') integrity[`./${file.fileName}`] = hashOf(file.code);
  const map = JSON.stringify({ integrity });
  const policy = policyOf([...Object.values(integrity), hashOf(map)]);
  return `
    <meta http-equiv="Content-Security-Policy" content="${policy}">
    <script type="importmap">${map}</script>`;
}
