import { joinSignals, timeLimit } from '../../host/cancellation/cancellation.ts';
import { readBounded } from '../../host/session/read-bounded.ts';

type DownloadOptions = {
  /** The exact size; up to 16 MiB are taken without it. */
  size: number | undefined;
  signal: AbortSignal;
  /** Percent. */
  onProgress: (progress: number) => void;
};

const downloadMs = 30 * 60_000;
const mostBytes = 16 * 1024 * 1024;

export async function download(url: string, { onProgress, signal, size }: DownloadOptions): Promise<Buffer> {
  const { body, ok } = await fetch(url, {
    redirect: 'error',
    signal: joinSignals(signal, timeLimit(downloadMs)),
  });
  if (!ok || !body) {
    await body?.cancel();
    throw downloadFailed();
  }
  const content = size === undefined ? body : countBytes(body, size, onProgress);
  const file = await readBounded(content, size ?? mostBytes, downloadFailed);
  if (size !== undefined && file.length !== size) throw downloadFailed();
  return file;
}

async function* countBytes(body: AsyncIterable<Uint8Array>, size: number, onProgress: (p: number) => void) {
  let received = 0;
  for await (const chunk of body) {
    received += chunk.length;
    onProgress(Math.min(Math.round((100 * received) / size), 100));
    yield chunk;
  }
}

export const downloadFailed = () => new Error('DOWNLOAD_FAILED');
