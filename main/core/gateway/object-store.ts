import { isIP } from 'node:net';
import { outsideFetch } from '../http/outside-fetch.ts';
import { ownReply } from '../http/own-reply.ts';

/** Where the object store takes a file, and what it wants to be told with it. */
export type StorageForm = { url: string; fields: Record<string, string> };

/** A file leaves for an object store on the internet, never for a machine of the local network. */
export function isPublicStorageAddress(text: string): boolean {
  const url = URL.parse(text);
  if (url?.protocol !== 'https:' || url.username || url.password || url.hash) return false;
  // With a dot at its end a name means the same host.
  const hostname = url.hostname.replace(/\.$/, '');
  return (
    isIP(hostname.replace(/^\[|\]$/g, '')) === 0 &&
    hostname.includes('.') &&
    !/\.(localhost|local|internal)$/i.test(hostname)
  );
}

/** Answers the status: what the store has to say beyond it helps nobody. */
export async function sendToStorage(
  { url, fields }: StorageForm,
  file: File,
  signal: AbortSignal,
  transport: typeof fetch = outsideFetch,
): Promise<number> {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  // Object stores ignore every field that comes after the file.
  form.append('file', file);
  // A form that fetch writes by itself can't be cut short: its rejection reaches nobody and ends the application.
  const encoded = new Response(form);
  const headers = { 'Content-Type': encoded.headers.get('Content-Type') ?? '' };
  const body = await encoded.bytes();
  const response = ownReply(
    await transport(url, { method: 'POST', headers, body, redirect: 'error', signal }),
  );
  await response.body?.cancel();
  return response.status;
}
