import { product } from '../../../shared/product.ts';

const loopbackHosts = ['localhost', '127.0.0.1', '[::1]'];

/** Whether a URL with this host name stays on this computer. */
export const isLoopbackHost = (hostname: string) => loopbackHosts.includes(hostname);

/** Scheme, host and port of the one server the application talks to; refuses whatever else a text may name. */
export function normalizeServerOrigin(text: string): string {
  const url = new URL(text);
  const isSafeScheme =
    url.protocol === 'https:' || (url.protocol === 'http:' && isLoopbackHost(url.hostname));
  if (!isSafeScheme || url.username || url.password || url.search || url.hash || url.pathname !== '/') {
    throw new Error('Use an HTTPS server origin or a local development server');
  }
  if (isPreviewHost(url.hostname)) {
    throw new Error(`Preview domains of ${product.previewHostingDomain} are not allowed`);
  }
  return url.origin;
}

/** Preview deployments come and go, and anybody can make one: they are never a server. */
export function isPreviewOrigin(text: string): boolean {
  const url = URL.parse(text);
  return url !== null && isPreviewHost(url.hostname);
}

function isPreviewHost(hostname: string): boolean {
  // With a dot at its end a name means the same host.
  const host = hostname.toLowerCase().replace(/\.$/, '');
  return host === product.previewHostingDomain || host.endsWith(`.${product.previewHostingDomain}`);
}

/** Records may still name the service's former origin; they belong to the present one. */
export function canonicalServerOrigin(origin: string): string {
  return origin === product.legacyServerOrigin ? product.defaultServerOrigin : origin;
}
