import type { DiscoveryErrorCode } from './discovery-codes.ts';

/** A discovery failure by its code; `paths` name the fields that caused it. */
export class DiscoveryContractError extends Error {
  override readonly name: string = 'DiscoveryContractError';
  readonly code: DiscoveryErrorCode;
  readonly paths: readonly string[];

  constructor(code: DiscoveryErrorCode, paths: readonly string[] = [], options?: ErrorOptions) {
    super(code, options);
    this.code = code;
    this.paths = paths;
  }
}
