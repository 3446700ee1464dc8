import type { AxiosInstance, AxiosRequestConfig } from 'axios';
import { apiClient } from '../transport/api-client.ts';
import { desktopApiClient } from '../transport/desktop-api-client.ts';
import type { ApiEnvelope } from '../transport/require-data.ts';

type Query = Record<string, unknown>;
type Options = Pick<AxiosRequestConfig, 'signal' | 'skipRetry' | 'timeout'>;

/** The methods of one client, each giving the reply's whole body. Absent query values are left out. */
export function serviceCalls(client: AxiosInstance) {
  const send = async <Data>(config: AxiosRequestConfig) =>
    (await client.request<ApiEnvelope<Data>>(config)).data;

  return {
    get: <Data>(url: string, params?: Query, options?: Options) =>
      send<Data>({ ...options, method: 'GET', url, params }),
    post: <Data>(url: string, data?: unknown, options?: Options) =>
      send<Data>({ ...options, method: 'POST', url, data }),
    patch: <Data>(url: string, data: unknown, params?: Query) =>
      send<Data>({ method: 'PATCH', url, data, params }),
    delete: <Data = unknown>(url: string, params?: Query, data?: unknown) =>
      send<Data>({ method: 'DELETE', url, params, data }),
  };
}

export type ServiceCalls = ReturnType<typeof serviceCalls>;

/** For the web-service screens. */
export const api = serviceCalls(apiClient);

/** For the desktop's own screens: nothing is tried twice. */
export const desktopApi = serviceCalls(desktopApiClient);
