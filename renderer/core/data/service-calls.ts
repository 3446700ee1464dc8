import type { ZodType } from 'zod';
import { endRefusal } from '../errors/refusal-notice.ts';
import { apiClient, desktopApiClient } from '../transport/api-client.ts';
import type { ApiRequest, SendRequest } from '../transport/api-request.ts';
import type { ApiEnvelope } from '../transport/require-data.ts';
import { readShape } from './reply-shapes.ts';

type Query = Record<string, unknown>;
type Options = Pick<ApiRequest, 'signal'> & { shape?: ZodType };
/** Only reads are ever repeated by themselves. */
type ReadOptions = Options & Pick<ApiRequest, 'skipRetry'>;

/** The methods of one client, each giving the reply's whole body. Absent query values are left out. */
export function serviceCalls(client: SendRequest) {
  const send = async <Data>({ shape, ...request }: ApiRequest & Options) => {
    const reply = (await client(request)).data as ApiEnvelope<Data>;
    endRefusal(request);
    return { ...reply, data: readShape(shape, reply.data) };
  };

  return {
    get: <Data>(path: string, query?: Query, options?: ReadOptions) =>
      send<Data>({ ...options, method: 'GET', path, query }),
    post: <Data>(path: string, body?: unknown, options?: Options) =>
      send<Data>({ ...options, method: 'POST', path, body }),
    put: <Data = unknown>(path: string, body: unknown) => send<Data>({ method: 'PUT', path, body }),
    patch: <Data>(path: string, body: unknown, query?: Query, options?: Options) =>
      send<Data>({ ...options, method: 'PATCH', path, query, body }),
    delete: <Data = unknown>(path: string, query?: Query, body?: unknown, options?: Options) =>
      send<Data>({ ...options, method: 'DELETE', path, query, body }),
  };
}

export type ServiceCalls = ReturnType<typeof serviceCalls>;

/** For the web-service screens. */
export const api = serviceCalls(apiClient);

/** For the desktop's own screens: nothing is tried twice. */
export const desktopApi = serviceCalls(desktopApiClient);
