import axios, {
  AxiosError,
  AxiosHeaders,
  type AxiosResponse,
  CanceledError,
  type InternalAxiosRequestConfig,
} from 'axios';
import {
  ApiMethod,
  type ApiProxyReply,
  type ApiProxyRequest,
} from '../../../shared/contracts/channels/api-proxy.ts';
import type { DesktopBridge } from '../../../shared/contracts/channels/desktop-bridge.ts';
import { hearServiceTime } from '../../../shared/contracts/service-time.ts';
import { acquireBridgeRequestSlot } from './bridge-request-slots.ts';
import { getDesktopBridge, hasDesktopBridge } from './get-desktop-bridge.ts';
import { cancelWithSession } from './request-epoch.ts';
import { announceSessionExpired } from './session-expired-event.ts';

/** Carries a request of the HTTP client to the service by way of the main process. */
export async function desktopBridgeAdapter(config: InternalAxiosRequestConfig): Promise<AxiosResponse> {
  if (!hasDesktopBridge())
    throw new AxiosError('Desktop API bridge unavailable', AxiosError.ERR_NETWORK, config);
  if (config.signal?.aborted) throw new CanceledError(undefined, config);
  refuseWhenOffline(config);
  return toResponse(await send(getDesktopBridge(), config), config);
}

async function send(bridge: DesktopBridge, config: InternalAxiosRequestConfig): Promise<ApiProxyReply> {
  const requestId = crypto.randomUUID();
  const abandoned = new AbortController();
  let isSent = false;
  const cancel = () => {
    if (abandoned.signal.aborted) return;
    abandoned.abort();
    if (isSent) void cancelInMainProcess(bridge, requestId);
  };
  const forgetCancel = cancelWithSession(cancel);
  config.signal?.addEventListener?.('abort', cancel);
  const { onTextProgress } = config;
  const stopProgress =
    onTextProgress &&
    bridge.onApiTextProgress((id, text) => {
      if (id === requestId && !abandoned.signal.aborted) onTextProgress(text);
    });
  let releaseSlot: (() => void) | undefined;

  try {
    releaseSlot = await acquireBridgeRequestSlot(abandoned.signal);
    abandoned.signal.throwIfAborted();
    refuseWhenOffline(config);
    const request = toBridgeRequest(config, requestId);
    isSent = true;
    const reply = await bridge.requestApi(request);
    hearServiceTime(reply.headers.date);
    // What arrives for an abandoned request may belong to an ended session.
    abandoned.signal.throwIfAborted();
    return reply;
  } catch (error) {
    throw abandoned.signal.aborted ? new CanceledError(undefined, config) : error;
  } finally {
    stopProgress?.();
    releaseSlot?.();
    forgetCancel();
    config.signal?.removeEventListener?.('abort', cancel);
  }
}

async function cancelInMainProcess(bridge: DesktopBridge, requestId: string): Promise<void> {
  try {
    await bridge.cancelApiRequest(requestId);
  } catch {
    // The request is abandoned either way.
  }
}

function toBridgeRequest(config: InternalAxiosRequestConfig, requestId: string): ApiProxyRequest {
  return {
    requestId,
    responseType: config.responseType === 'arraybuffer' ? 'arraybuffer' : 'json',
    path: axios.getUri(config),
    method: ApiMethod.parse((config.method ?? 'get').toUpperCase()),
    // The HTTP client has written the body as text; the bridge carries the value itself.
    body: typeof config.data === 'string' ? JSON.parse(config.data) : config.data,
  };
}

function toResponse(reply: ApiProxyReply, config: InternalAxiosRequestConfig): AxiosResponse {
  const response: AxiosResponse = {
    data: reply.data,
    status: reply.status,
    statusText: '',
    headers: AxiosHeaders.from(reply.headers),
    config,
  };
  if (reply.status === 401) {
    announceSessionExpired();
    throw new CanceledError('Desktop session expired', config);
  }
  if (config.validateStatus && !config.validateStatus(reply.status)) {
    const code = reply.status >= 500 ? AxiosError.ERR_BAD_RESPONSE : AxiosError.ERR_BAD_REQUEST;
    throw new AxiosError('Desktop API request failed', code, config, undefined, response);
  }
  return response;
}

function refuseWhenOffline(config: InternalAxiosRequestConfig): void {
  if (navigator.onLine) return;
  throw new AxiosError('Desktop is offline', AxiosError.ERR_NETWORK, config, undefined, {
    data: { messageKey: 'api.error.networkOffline' },
    status: 0,
    statusText: '',
    headers: {},
    config,
  });
}
