/*
 * Streams a release archive to disk, counting and hashing each chunk as it is written. Size and
 * checksum are compared once the stream ends, and any failure on the way deletes the file.
 */
import { createHash } from 'node:crypto';
import { type FileHandle, open, rm } from 'node:fs/promises';
import { fetchRelease } from './fetch-release.ts';
import type { ReleaseManifest } from './release-manifest.ts';
import { UpdateError } from './update-error.ts';

const timeoutMs = 30 * 60_000;

export type OnTransfer = (transferred: number, total: number) => void;

/** Leaves at `path` exactly the archive that the manifest describes, or nothing. */
export async function downloadReleaseArchive(
  manifest: ReleaseManifest,
  path: string,
  onTransfer: OnTransfer,
): Promise<void> {
  // Fails if the path is taken. This stands outside the `try`, so a file that was there before is
  // not deleted.
  const file = await open(path, 'wx', 0o600);
  try {
    await receive(manifest, file, onTransfer);
    await file.sync();
    await file.close();
  } catch (error) {
    await file.close().catch(() => {});
    await rm(path, { force: true });
    throw error;
  }
}

async function receive(
  { url, size, sha256 }: ReleaseManifest,
  file: FileHandle,
  onTransfer: OnTransfer,
): Promise<void> {
  const hash = createHash('sha256');
  let transferred = 0;
  for await (const chunk of await fetchRelease(url, timeoutMs, 'UPDATE_DOWNLOAD_FAILED')) {
    transferred += chunk.length;
    // Checked before writing, so a longer answer never puts more than `size` bytes on the disk.
    if (transferred > size) throw new UpdateError('UPDATE_SIZE_INVALID');
    hash.update(chunk);
    await writeWhole(file, chunk);
    onTransfer(transferred, size);
  }
  if (transferred !== size || hash.digest('hex') !== sha256) throw new UpdateError('UPDATE_CHECKSUM_INVALID');
}

async function writeWhole(file: FileHandle, chunk: Uint8Array): Promise<void> {
  // A write may take only part: of 100 bytes with 60 written, the last 40 go round again.
  for (let rest = chunk; rest.length > 0; ) {
    const { bytesWritten } = await file.write(rest);
    if (bytesWritten === 0) throw new UpdateError('UPDATE_WRITE_FAILED');
    rest = rest.subarray(bytesWritten);
  }
}
