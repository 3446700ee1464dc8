import { getDesktopBridge } from '../transport/get-desktop-bridge.ts';

/** The address of a page of the web service, to be shared with others. */
export async function buildPublicUrl(path: string): Promise<string> {
  if (!path.startsWith('/') || path.startsWith('//')) throw new Error('Invalid public path');
  const server = new URL(await getDesktopBridge().getServerUrl());
  if (!['http:', 'https:'].includes(server.protocol) || server.username || server.password) {
    throw new Error('Invalid public server URL');
  }
  const url = new URL(path, server.origin);
  // A path such as "/\host" would leave the server.
  if (url.origin !== server.origin) throw new Error('Invalid public origin');
  return url.href;
}

/** Shows a page of the web service in the system's browser. */
export async function openPublicPage(path: string): Promise<void> {
  window.open(await buildPublicUrl(path), '_blank', 'noreferrer');
}
