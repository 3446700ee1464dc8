import type { ApiProxyReply } from '../../../shared/contracts/channels/api-proxy.ts';
import type { DesktopBridge } from '../../../shared/contracts/channels/desktop-bridge.ts';
import { hearServiceTime } from '../../../shared/contracts/service-time.ts';
import { type ApiReply, type ApiRequest, writePath } from './api-request.ts';
import { acquireBridgeRequestSlot } from './bridge-request-slots.ts';
import { noteFailedRequest } from './failed-request.ts';
import { getDesktopBridge, hasDesktopBridge } from './get-desktop-bridge.ts';
import { cancelWithSession } from './request-epoch.ts';
import { RequestCancelled, RequestFailure } from './request-failure.ts';
import { announceSessionExpired } from './session-expired-event.ts';

/** Carries a request to the service by way of the main process. */
export async function desktopBridgeAdapter(request: ApiRequest): Promise<ApiReply> {
  try {
    if (!hasDesktopBridge()) throw new RequestFailure('Desktop API bridge unavailable');
    if (request.signal?.aborted) throw new RequestCancelled();
    refuseWhenOffline();
    return accept(await send(getDesktopBridge(), request));
  } catch (failure) {
    noteFailedRequest(failure, request);
    throw failure;
  }
}

async function send(bridge: DesktopBridge, request: ApiRequest): Promise<ApiProxyReply> {
  const requestId = crypto.randomUUID();
  const abandoned = new AbortController();
  let isSent = false;
  const cancel = () => {
    if (abandoned.signal.aborted) return;
    abandoned.abort();
    if (isSent) void cancelInMainProcess(bridge, requestId);
  };
  const forgetCancel = cancelWithSession(cancel);
  request.signal?.addEventListener('abort', cancel);
  const { onTextProgress } = request;
  const stopProgress =
    onTextProgress &&
    bridge.onApiTextProgress((id, text) => {
      if (id === requestId && !abandoned.signal.aborted) onTextProgress(text);
    });
  let releaseSlot: (() => void) | undefined;

  try {
    releaseSlot = await acquireBridgeRequestSlot(abandoned.signal);
    abandoned.signal.throwIfAborted();
    refuseWhenOffline();
    isSent = true;
    const reply = await bridge.requestApi({
      requestId,
      responseType: request.responseType ?? 'json',
      path: writePath(request),
      method: request.method,
      body: request.body,
    });
    hearServiceTime(reply.headers.date);
    // What arrives for an abandoned request may belong to an ended session.
    abandoned.signal.throwIfAborted();
    return reply;
  } catch (error) {
    throw abandoned.signal.aborted ? new RequestCancelled() : error;
  } finally {
    stopProgress?.();
    releaseSlot?.();
    forgetCancel();
    request.signal?.removeEventListener('abort', cancel);
  }
}

async function cancelInMainProcess(bridge: DesktopBridge, requestId: string): Promise<void> {
  try {
    await bridge.cancelApiRequest(requestId);
  } catch {
    // The request is abandoned either way.
  }
}

function accept(reply: ApiProxyReply): ApiReply {
  if (reply.status === 401) {
    announceSessionExpired();
    throw new RequestCancelled('Desktop session expired');
  }
  if (reply.status < 200 || reply.status > 299) throw new RequestFailure('Desktop API request failed', reply);
  return reply;
}

function refuseWhenOffline(): void {
  if (navigator.onLine) return;
  throw new RequestFailure('Desktop is offline', {
    status: 0,
    data: { messageKey: 'api.error.networkOffline' },
  });
}
