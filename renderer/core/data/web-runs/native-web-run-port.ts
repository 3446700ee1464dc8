import {
  WebRunStartError,
  WebRunStartReply,
  WebRunStartRequest,
  type WebRunState,
} from '../../../../shared/contracts/web-runs/web-run-state.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { withinSession } from '../../transport/within-session.ts';

export class NativeWebStartError extends Error {
  override name = 'NativeWebStartError';
  readonly code: WebRunStartError;

  /** Takes any code: one that this page does not know is still a failed start. */
  constructor(code: unknown) {
    const known = WebRunStartError.safeParse(code).data ?? 'START_FAILED';
    super(known);
    this.code = known;
  }
}

const accessRevoked = () => new NativeWebStartError('ACCESS_REVOKED');

async function start(request: WebRunStartRequest): Promise<WebRunState> {
  try {
    const checked = WebRunStartRequest.parse(request);
    const answer = await withinSession(() => getDesktopBridge().startWebRun(checked), accessRevoked);
    const reply = WebRunStartReply.parse(answer);
    if ('ok' in reply) throw new NativeWebStartError(reply.errorCode);
    return reply;
  } catch (error) {
    throw error instanceof NativeWebStartError ? error : new NativeWebStartError('START_FAILED');
  }
}

const ask = (call: () => Promise<unknown>) => withinSession(call, accessRevoked);

/** Runs web tests in a browser of this computer. The answers of the last three are passed on unchecked. */
export const nativeWebRunPort = {
  start,
  state: () => ask(() => getDesktopBridge().getWebRunState()),
  stop: () => ask(() => getDesktopBridge().stopWebRun()),
  recover: () => ask(() => getDesktopBridge().recoverWebRun()),
};
