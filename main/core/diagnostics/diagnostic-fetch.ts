/*
 * Sends a request and, inside a logged operation, records a REQUEST event and then a RESPONSE or
 * an ERROR. The operation comes from `requestLogContext`; without one the call goes out
 * unrecorded. The URL decides both the label and the function that sends. An Appium response also
 * gets a `json` that records the error named in its body.
 */
import { randomUUID } from 'node:crypto';
import type { DiscoveryDiagnostic } from '../../../shared/contracts/discovery/discovery-diagnostic.ts';
import { isTimeLimit } from '../cancellation/cancellation.ts';
import { outsideFetch } from '../http/outside-fetch.ts';
import { endpointTemplate } from './endpoint-template.ts';
import { requestLogContext, startTimer } from './request-log.ts';

const recordedMethods = ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'] as const;

const appiumCodes = new Map([
  ['invalid session id', 'APPIUM_INVALID_SESSION'],
  ['session not created', 'APPIUM_SESSION_NOT_CREATED'],
  ['no such element', 'APPIUM_ELEMENT_NOT_FOUND'],
  ['timeout', 'APPIUM_TIMEOUT'],
  ['invalid argument', 'APPIUM_INVALID_ARGUMENT'],
]);

/** `fetch`, which also notes the call in the log of the operation that makes it. */
export const diagnosticFetch: typeof fetch = async (request, options) => {
  const target = describeTarget(new URL(request instanceof Request ? request.url : request));
  const send = target.operation === 'APPIUM' ? fetch : outsideFetch;
  const context = requestLogContext.getStore();
  if (!context) return send(request, options);

  const { log, operationId } = context;
  const duration = startTimer();
  // Shared by the events of this call, so that they carry one requestId and point to the operation
  // as their parent.
  const call = {
    requestId: randomUUID(),
    parentRequestId: operationId,
    ...target,
    method: recordedMethod(options?.method ?? (request instanceof Request ? request.method : 'GET')),
  };
  log.record({ ...call, kind: 'REQUEST' });

  let response: Response;
  try {
    response = await send(request, options);
  } catch (error) {
    const signal = options?.signal ?? (request instanceof Request ? request.signal : undefined);
    log.record({ ...call, kind: 'ERROR', reason: failureReason(signal), durationMs: duration() });
    throw error;
  }

  const { status, ok } = response;
  log.record({
    ...call,
    status,
    durationMs: duration(),
    ...(ok ? { kind: 'RESPONSE' } : { kind: 'ERROR', reason: 'HTTP' }),
  });
  if (call.operation !== 'APPIUM') return response;

  // Bound before `json` is replaced below; looked up later, it would be the replacement calling
  // itself.
  const readJson = response.json.bind(response);
  const json = async () => {
    const body = await readJson();
    const error = (body as { value?: { error?: unknown } | null } | null)?.value?.error;
    if (typeof error === 'string') {
      const code = appiumCodes.get(error) ?? 'APPIUM_COMMAND_FAILED';
      // A 404 with `no such element` thus leaves two errors: HTTP when the response arrives, and
      // NATIVE once the body is read.
      log.record({ ...call, kind: 'ERROR', status, reason: 'NATIVE', code, durationMs: duration() });
    }
    return body;
  };
  return Object.assign(response, { json });
};

function describeTarget({ hostname, pathname }: URL): Pick<DiscoveryDiagnostic, 'operation' | 'endpoint'> {
  // Tested before the host, so a server on localhost still counts as SERVER for its `/api/` paths.
  if (pathname.startsWith('/api/')) return { operation: 'SERVER', endpoint: endpointTemplate(pathname) };
  if (['127.0.0.1', 'localhost', '[::1]'].includes(hostname)) {
    return { operation: 'APPIUM', endpoint: endpointTemplate(pathname) };
  }
  // A fixed endpoint keeps bucket names and object keys out of the log.
  return { operation: 'STORAGE', endpoint: '/storage/object' };
}

function recordedMethod(method: string): DiscoveryDiagnostic['method'] {
  // `post` is recorded as POST, and a method outside the list, such as HEAD, as LOCAL.
  return recordedMethods.find((known) => known === method.toUpperCase()) ?? 'LOCAL';
}

function failureReason(signal: AbortSignal | null | undefined): DiscoveryDiagnostic['reason'] {
  if (!signal?.aborted) return 'NETWORK';
  return isTimeLimit(signal.reason) ? 'TIMEOUT' : 'CANCELLED';
}
