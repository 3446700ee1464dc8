import type { Plugin } from 'vite';

const pictures = 'https: http://localhost:* http://127.0.0.1:* data: blob:';

/**
 * What a built page may load. Text of others that slipped in as markup runs no script, and a picture or film cannot
 * name a file: Windows would sign in to the computer that `file://computer/picture.png` names.
 */
const policy = [
  "script-src 'self'",
  `img-src ${pictures}`,
  `media-src ${pictures}`,
  "object-src 'none'",
  "frame-src 'none'",
  "base-uri 'none'",
].join('; ');

/** Puts the policy into every built page; the development server's pages need scripts of their own. */
export function pagePolicy(): Plugin {
  return {
    name: 'vostrel-page-policy',
    apply: 'build',
    transformIndexHtml: () => [
      {
        tag: 'meta',
        attrs: { 'http-equiv': 'Content-Security-Policy', content: policy },
        injectTo: 'head-prepend',
      },
    ],
  };
}
