import type { ApiMethod, ApiProxyRequest } from '../../../shared/contracts/channels/api-proxy.ts';
import { isAllowedApiRoute } from './allowed-api-routes.ts';

const evidenceBody = /^\/api\/mobile-automation\/artifacts\/[\w-]+\/download$/;
const uploadSession = /^\/api\/file\/upload-sessions(\/[\w-]+\/complete)?$/;

/** The main process speaks to these itself; a page must not, whatever the table of routes says. */
const reservedForEveryMethod = /^\/api\/mobile-automation\/auth(\/|$)/;
const reservedForWriting = [
  /^\/api\/projects\/[\w-]+\/web-local-targets(\/|$)/,
  /^\/api\/projects\/[\w-]+\/automation-runs($|\/[\w-]+\/(claim|heartbeat|events)(\/|$))/,
  /^\/api\/projects\/[\w-]+\/app-discovery\/runs(\/|$)/,
];

export type CheckedApiRequest = {
  /** The path without its query, as the server's routes see it. */
  route: string;
  method: ApiMethod;
  isBinary: boolean;
};

/** Lets a page's request through only when it is spelled in one way and names a route that pages may use. */
export function checkApiRequest(request: ApiProxyRequest, serverUrl: string): CheckedApiRequest {
  if (typeof request?.path !== 'string' || request.path.length > 4000) throw new Error('Invalid API path');
  const { path, method = 'GET', responseType = 'json' } = request;

  const url = URL.parse(path, serverUrl);
  const route = url && decodePath(url.pathname);
  const isCanonical = url?.origin === serverUrl && `${url.pathname}${url.search}` === path;
  if (!route || !isCanonical || !isOpenToPages(route, url.searchParams, method)) {
    throw new Error('API path is outside the desktop workspace');
  }
  if (responseType !== 'json' && responseType !== 'arraybuffer') throw new Error('Invalid response type');
  const isBinary = responseType === 'arraybuffer';
  const isEvidenceBody =
    method === 'GET' &&
    request.body === undefined &&
    evidenceBody.test(route) &&
    url.search === '?delivery=body';
  if (isBinary && !isEvidenceBody) {
    throw new Error('Binary requests require the protected evidence body route');
  }
  return { route, method, isBinary };
}

/** An escaped slash would make one segment of the server's route look like two of ours. */
function decodePath(pathname: string): string | null {
  if (/%2f/i.test(pathname)) return null;
  try {
    return decodeURIComponent(pathname);
  } catch {
    return null;
  }
}

function isOpenToPages(route: string, query: URLSearchParams, method: ApiMethod): boolean {
  if (!/^\/api\/[\w/-]+$/.test(route) || route.includes('//')) return false;
  if (reservedForEveryMethod.test(route)) return false;
  if (method !== 'GET' && reservedForWriting.some((family) => family.test(route))) return false;
  return isAllowedApiRoute(route, method) || isFileRequest(route, query, method);
}

function isFileRequest(route: string, query: URLSearchParams, method: ApiMethod): boolean {
  if (method === 'POST') return uploadSession.test(route);
  if (route !== '/api/file' || !query.get('key')) return false;
  const names = [...query.keys()].sort().join();
  if (method === 'DELETE') return names === 'key';
  return (
    method === 'GET' &&
    query.get('delivery') === 'url' &&
    (names === 'delivery,key' || (names === 'delivery,key,variant' && query.get('variant') === 'thumb'))
  );
}
