type OriginResolver = () => string | Promise<string>;

let resolveServerOrigin: OriginResolver = () => window.location.origin;

/** Says where the web service lives that the user is signed in to. */
export function setServerOriginResolver(resolver: OriginResolver): void {
  resolveServerOrigin = resolver;
}

export async function getServerOrigin(): Promise<string> {
  return resolveServerOrigin();
}

/** The address of a page of the web service, to be shared with others. */
export async function buildPublicUrl(path: string): Promise<string> {
  if (!path.startsWith('/') || path.startsWith('//')) throw new Error('Invalid public path');
  const server = new URL(await resolveServerOrigin());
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
