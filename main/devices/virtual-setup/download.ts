import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { outsideFetch } from '../../core/http/outside-fetch.ts';
import { readBounded } from '../../core/http/read-bounded.ts';

type DownloadOptions = {
  /** The exact size. If it is not known, up to 16 MiB are accepted. */
  size: number | undefined;
  signal: AbortSignal;
  /** Percent. */
  onProgress: (progress: number) => void;
};

const downloadMs = 30 * 60_000;
const mostBytes = 16 * 1024 * 1024;

export async function download(url: string, { onProgress, signal, size }: DownloadOptions): Promise<Buffer> {
  const { body, ok } = await outsideFetch(url, {
    redirect: 'error',
    signal: joinSignals(signal, timeLimit(downloadMs)),
  });
  if (!ok || !body) {
    await body?.cancel();
    throw downloadFailed();
  }
  return size === undefined
    ? readBounded(body, mostBytes, downloadFailed)
    : readExactly(body, size, onProgress);
}

/** Fills the file piece by piece: joining the pieces of a large one would hold up the application. */
async function readExactly(
  body: ReadableStream<Uint8Array>,
  size: number,
  onProgress: DownloadOptions['onProgress'],
): Promise<Buffer> {
  const file = Buffer.allocUnsafe(size);
  let received = 0;
  for await (const chunk of body) {
    if (received + chunk.length > size) throw downloadFailed();
    file.set(chunk, received);
    received += chunk.length;
    onProgress(Math.round((100 * received) / size));
  }
  if (received !== size) throw downloadFailed();
  return file;
}

export const downloadFailed = () => new Error('DOWNLOAD_FAILED');
