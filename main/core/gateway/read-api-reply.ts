import type { ApiProxyReply } from '../../../shared/contracts/channels/api-proxy.ts';
import { isConnectionError } from '../http/passing-failure.ts';
import { readBounded } from '../http/read-bounded.ts';

const maxEvidenceBytes = 50 * 1024 * 1024;
/** Unpacked: nine times a project of 10,000 test cases. A few compressed bytes could otherwise fill the memory. */
const maxJsonBytes = 50 * 1024 * 1024;
const maxDraftBytes = 4 * 1024 * 1024;
const charactersPerMs = 10_000;
const passedHeaders = ['content-type', 'content-length', 'content-disposition', 'date'] as const;

export function copyHeaders({ headers }: Response): ApiProxyReply['headers'] {
  const copied: ApiProxyReply['headers'] = {};
  for (const name of passedHeaders) {
    const value = headers.get(name);
    if (value !== null) copied[name] = value;
  }
  return copied;
}

export async function readEvidence({ headers, body }: Response): Promise<Uint8Array> {
  const tooLarge = () => new Error('Evidence body exceeds desktop transfer limit');
  // The length of a compressed body is that of its transfer, which `fetch` checks by itself.
  const announced = headers.has('content-encoding') ? null : headers.get('content-length');
  if (announced !== null && !(/^\d+$/.test(announced) && Number(announced) <= maxEvidenceBytes)) {
    await body?.cancel();
    throw tooLarge();
  }
  if (!body) throw new Error('Evidence response body missing');
  const incomplete = () => new Error('Incomplete evidence body');
  const bytes = await readBounded(body, maxEvidenceBytes, tooLarge).catch((error) => {
    throw isConnectionError(error) ? incomplete() : error;
  });
  if (announced !== null && bytes.length !== Number(announced)) throw incomplete();
  // A small Buffer shares its memory with others, and all of that would travel to the page.
  return new Uint8Array(bytes);
}

export async function readJson({ body }: Response): Promise<unknown> {
  const tooLarge = () => new Error('Reply exceeds desktop transfer limit');
  return JSON.parse(body ? (await readBounded(body, maxJsonBytes, tooLarge)).toString() : '');
}

/**
 * Reads a draft that the model is still writing; `onText` gets all of it so far, again and again. Each time costs as much
 * as the whole text, so the longer that is, the rarer they come, however small the pieces are in which it arrives.
 */
export async function readDraftStream({ body }: Response, onText: (text: string) => void): Promise<string> {
  if (!body) throw new Error('AI progress response body missing');
  const decoder = new TextDecoder();
  let text = '';
  let size = 0;
  let told = 0;
  let waiting: NodeJS.Timeout | undefined;
  let refusal: unknown;
  const reader = body.getReader();
  const tell = () => {
    waiting = undefined;
    told = text.length;
    try {
      onText(text);
    } catch (error) {
      refusal = error;
      reader.cancel().catch(() => {});
    }
  };

  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (refusal) throw refusal;
      if (done) break;
      size += value.length;
      if (size > maxDraftBytes) throw new Error('AI progress response too large');
      text += decoder.decode(value, { stream: true });
      waiting ??= setTimeout(tell, text.length / charactersPerMs);
    }
  } finally {
    clearTimeout(waiting);
    reader.cancel().catch(() => {});
  }
  text += decoder.decode();
  if (told < text.length) onText(text);
  return text;
}
