import type { AxiosInstance, AxiosRequestConfig } from 'axios';
import type { ZodType } from 'zod';
import { endRefusal } from '../errors/refusal-notice.ts';
import { apiClient } from '../transport/api-client.ts';
import { desktopApiClient } from '../transport/desktop-api-client.ts';
import { noteFailedRequest } from '../transport/failed-request.ts';
import type { ApiEnvelope } from '../transport/require-data.ts';
import { checkShape } from './reply-shapes.ts';

type Query = Record<string, unknown>;
type Options = Pick<AxiosRequestConfig, 'signal' | 'skipRetry' | 'timeout'> & { shape?: ZodType };

/** The methods of one client, each giving the reply's whole body. Absent query values are left out. */
export function serviceCalls(client: AxiosInstance) {
  const send = async <Data>({ shape, ...config }: AxiosRequestConfig & Options) => {
    const { data: reply } = await client.request<ApiEnvelope<Data>>(config).catch((failure: unknown) => {
      noteFailedRequest(failure, config);
      throw failure;
    });
    endRefusal(config);
    checkShape(shape, reply.data);
    return reply;
  };

  return {
    get: <Data>(url: string, params?: Query, options?: Options) =>
      send<Data>({ ...options, method: 'GET', url, params }),
    post: <Data>(url: string, data?: unknown, options?: Options) =>
      send<Data>({ ...options, method: 'POST', url, data }),
    put: <Data = unknown>(url: string, data: unknown) => send<Data>({ method: 'PUT', url, data }),
    patch: <Data>(url: string, data: unknown, params?: Query, options?: Options) =>
      send<Data>({ ...options, method: 'PATCH', url, data, params }),
    delete: <Data = unknown>(url: string, params?: Query, data?: unknown, options?: Options) =>
      send<Data>({ ...options, method: 'DELETE', url, params, data }),
  };
}

export type ServiceCalls = ReturnType<typeof serviceCalls>;

/** For the web-service screens. */
export const api = serviceCalls(apiClient);

/** For the desktop's own screens: nothing is tried twice. */
export const desktopApi = serviceCalls(desktopApiClient);
