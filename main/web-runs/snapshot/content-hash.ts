/*
 * Gives a JSON value one canonical text and hashes that with SHA-256, so that equal content has an
 * equal hash whatever the order of its fields. `contentHash` adds a size limit before it passes
 * the value on to `canonicalHash`.
 */
import { createHash } from 'node:crypto';
import { WebContractError } from './web-contract-error.ts';

const largestContentBytes = 2_097_152;

/** One text for the same JSON value, whatever order its fields came in (RFC 8785). */
export function canonicalJson(value: unknown): string {
  // `Array.from` also visits holes, as undefined, so a sparse array is refused; `map` would skip
  // them.
  if (Array.isArray(value)) return `[${Array.from(value, canonicalJson).join()}]`;
  if (isPlainObject(value)) {
    // `<` compares UTF-16 code units, as the RFC demands, so "10" comes before "9" and "B" before
    // "a". A locale's order would change the hashes.
    const members = Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1));
    return `{${members.map(([name, member]) => `${JSON.stringify(name)}:${canonicalJson(member)}`).join()}}`;
  }
  if (value === null || ['boolean', 'string'].includes(typeof value) || Number.isFinite(value)) {
    return JSON.stringify(value);
  }
  throw new Error('INVALID_JSON_EVIDENCE');
}

export function canonicalHash(value: unknown): string {
  return createHash('sha256').update(canonicalJson(value)).digest('hex');
}

/** The hash by which the service and this computer know the same content. */
export function contentHash(value: unknown): string {
  // The limit applies to the bytes of the plain JSON text. Cycles and BigInts make
  // `JSON.stringify` throw and end as `EVIDENCE_CAPACITY` too, before `canonicalJson` could
  // recurse without end.
  const text = writeJson(value);
  if (text === undefined || Buffer.byteLength(text) > largestContentBytes) {
    throw new WebContractError('EVIDENCE_CAPACITY');
  }
  return canonicalHash(value);
}

function writeJson(value: unknown): string | undefined {
  try {
    return JSON.stringify(value);
  } catch {
    return undefined;
  }
}

function isPlainObject(value: unknown): value is object {
  if (typeof value !== 'object' || value === null) return false;
  // Dates, maps and buffers have other prototypes and are refused, instead of being hashed by
  // their own fields alone.
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}
