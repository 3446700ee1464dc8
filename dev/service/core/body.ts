import type { IncomingMessage } from 'node:http';
import { buffer } from 'node:stream/consumers';

/** A posted form with a file, as the object store takes it. */
export class Upload {
  readonly fields: [name: string, value: string][];
  /** Absent unless the file came after every field. */
  readonly file: Buffer | undefined;

  constructor(fields: [name: string, value: string][], file: Buffer | undefined) {
    this.fields = fields;
    this.file = file;
  }
}

/** The body as its type says. What cannot be read stays bytes, which no route's schema accepts. */
export async function readBody(request: IncomingMessage): Promise<unknown> {
  const bytes = await buffer(request);
  const type = request.headers['content-type'] ?? '';
  if (bytes.length === 0) return undefined;
  try {
    return type.startsWith('multipart/') ? await readForm(bytes, type) : JSON.parse(bytes.toString('utf8'));
  } catch {
    return bytes;
  }
}

async function readForm(bytes: Buffer<ArrayBuffer>, type: string): Promise<Upload> {
  const parts = [...(await new Response(bytes, { headers: { 'content-type': type } }).formData())];
  const [name, file] = parts.at(-1) ?? [];
  const fields = parts.filter((part): part is [string, string] => typeof part[1] === 'string');
  const isLast = name === 'file' && file instanceof Blob;
  return new Upload(fields, isLast ? Buffer.from(await file.arrayBuffer()) : undefined);
}
