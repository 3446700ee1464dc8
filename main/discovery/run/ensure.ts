import type { z } from 'zod';
import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';

/** What the engine relies on; where it does not hold, the operation ends with this code. */
export function ensure(condition: boolean, code: DiscoveryErrorCode): asserts condition {
  if (!condition) throw new DiscoveryContractError(code);
}

/** Reads a value as the record that it has to be. */
export function parseOrFail<Schema extends z.ZodType>(
  schema: Schema,
  value: unknown,
  code: DiscoveryErrorCode = 'INPUT_INVALID',
): z.output<Schema> {
  const result = schema.safeParse(value);
  ensure(result.success, code);
  return result.data;
}

/** Every failure that leaves an operation of the engine has a code. */
export function coded(
  error: unknown,
  fallback: DiscoveryErrorCode = 'INTERNAL_ERROR',
): DiscoveryContractError {
  return error instanceof DiscoveryContractError
    ? error
    : new DiscoveryContractError(fallback, [], { cause: error });
}

/** Runs an operation whose failures without a code are told as `fallback`. */
export async function withCodes<Result>(
  fallback: DiscoveryErrorCode,
  operation: () => Promise<Result>,
): Promise<Result> {
  try {
    return await operation();
  } catch (error) {
    throw coded(error, fallback);
  }
}

/** Whether two records say the same. Both have been read with their schema, so their fields stand in one order. */
export const isSameRecord = (first: unknown, second: unknown) =>
  JSON.stringify(first) === JSON.stringify(second);
