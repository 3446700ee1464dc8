import type { z } from 'zod';
import type { DiscoveryErrorCode } from './discovery/discovery-codes.ts';
import { DiscoveryContractError } from './discovery/discovery-contract-error.ts';
import { DISCOVERY_LIMITS } from './discovery/discovery-limits.ts';
import { SafeRef } from './primitives.ts';

export function assertContract(
  condition: boolean,
  path: string,
  code: DiscoveryErrorCode = 'AI_SCHEMA_INVALID',
): asserts condition {
  if (!condition) throw new DiscoveryContractError(code, [path]);
}

function toJson(value: unknown): string | undefined {
  try {
    return JSON.stringify(value);
  } catch {
    return undefined;
  }
}

/** Refuses a value that is no JSON, or too much of it, before anything walks through it. */
export function assertJsonBudget(value: unknown): void {
  const text = toJson(value);
  assertContract(text !== undefined, '$', 'INPUT_INVALID');
  assertContract(Buffer.byteLength(text) <= DISCOVERY_LIMITS.metadataBytes, '$', 'PAYLOAD_TOO_LARGE');
}

/** Checks a value against a record; the error names the first 20 fields that do not fit. */
export function parseContract<Schema extends z.ZodType>(schema: Schema, value: unknown): z.output<Schema> {
  assertJsonBudget(value);
  const result = schema.safeParse(value);
  if (result.success) return result.data;
  const paths = result.error.issues.slice(0, 20).map(({ path }) => path.join('.') || '$');
  throw new DiscoveryContractError('AI_SCHEMA_INVALID', paths);
}

/** Tabs and line breaks are part of a text; other control characters are not. */
const safeText = /^[\t\n\r -\uffff]*$/;

export function assertSafeText(text: string, longest: number, path: string, mayBeBlank = false): void {
  assertContract(text.length <= longest, path);
  assertContract(mayBeBlank || text.trim() !== '', path);
  assertContract(safeText.test(text), path);
}

export function assertSafeReference(text: string, path: string): void {
  assertContract(SafeRef.safeParse(text).success, path);
}

export function assertIntegerRange(value: number, least: number, most: number, path: string): void {
  assertContract(Number.isSafeInteger(value) && value >= least && value <= most, path);
}
