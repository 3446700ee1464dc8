import type { z } from 'zod';
import type { DesktopBridge } from '../../../../shared/contracts/channels/desktop-bridge.ts';
import { DiscoveryContractError } from '../../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DiscoveryDiagnostic } from '../../../../shared/contracts/discovery/discovery-diagnostic.ts';
import {
  type DiscoveryState,
  DiscoveryStateReply,
} from '../../../../shared/contracts/discovery/discovery-state.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';

/** The main process refused. `diagnostic` is the entry of its request log that explains why, if there is one. */
export class DiscoveryDiagnosticError extends DiscoveryContractError {
  override readonly name = 'DiscoveryDiagnosticError';
  readonly diagnostic: DiscoveryDiagnostic | undefined;

  constructor(
    code: DiscoveryContractError['code'],
    paths: readonly string[] = [],
    diagnostic?: DiscoveryDiagnostic,
  ) {
    super(code, paths);
    this.diagnostic = diagnostic;
  }
}

/** Calls the main process, and refuses what breaks the contract in either direction. */
export async function callDiscoveryBridge<Request>(
  schema: z.ZodType<Request>,
  input: unknown,
  call: (bridge: DesktopBridge, request: Request) => Promise<unknown>,
): Promise<DiscoveryState> {
  const request = parseOr('INPUT_INVALID', schema, input);
  const reply = parseOr('PROTOCOL_UNSUPPORTED', DiscoveryStateReply, await call(getDesktopBridge(), request));
  if (reply.success) return reply.state;
  const { code, paths, diagnostic } = reply.error;
  throw new DiscoveryDiagnosticError(code, paths, diagnostic);
}

export function parseOr<Output>(
  code: DiscoveryContractError['code'],
  schema: z.ZodType<Output>,
  value: unknown,
): Output {
  const { data, error } = schema.safeParse(value);
  if (error) throw new DiscoveryContractError(code, [], { cause: error });
  return data;
}
