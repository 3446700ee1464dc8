/** Bytes travel as text in this form; everything else is plain JSON. */
type WrittenBytes = { $bytes: string };

function isWrittenBytes(value: unknown): value is WrittenBytes {
  return typeof value === 'object' && value !== null && '$bytes' in value;
}

/** Writes a value for a page. Bytes are looked for first, as a replacer makes large replies several times slower. */
export function toWire(value: unknown): string {
  if (!holdsBytes(value)) return JSON.stringify(value);
  return JSON.stringify(value, function (this: Record<string, unknown>, key, plain) {
    const original = this[key];
    return isBytes(original) ? ({ $bytes: toBase64(original) } satisfies WrittenBytes) : plain;
  });
}

export function fromWire(text: string): unknown {
  if (!text.includes('"$bytes"')) return JSON.parse(text);
  return JSON.parse(text, (_key, value) =>
    isWrittenBytes(value) ? new Uint8Array(Buffer.from(value.$bytes, 'base64')) : value,
  );
}

function isBytes(value: unknown): value is ArrayBuffer | ArrayBufferView<ArrayBuffer> {
  return value instanceof ArrayBuffer || ArrayBuffer.isView(value);
}

function toBase64(bytes: ArrayBuffer | ArrayBufferView<ArrayBuffer>): string {
  if (bytes instanceof ArrayBuffer) return Buffer.from(bytes).toString('base64');
  return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64');
}

function holdsBytes(value: unknown): boolean {
  // As text it would vanish without a trace.
  if (typeof value === 'function' || value instanceof Promise)
    throw new Error('An object could not be cloned.');
  if (typeof value !== 'object' || value === null) return false;
  return isBytes(value) || Object.values(value).some(holdsBytes);
}
