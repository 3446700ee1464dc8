export type UploadOptions = { projectId?: string; purpose?: 'design' };

const keys = new WeakMap<File, Map<string, string>>();

const bucketOf = ({ projectId, purpose }: UploadOptions) =>
  `${projectId ?? '__user__'}:${purpose ?? 'general'}`;

/** The key of this file for this use: an upload that is tried again is the same upload to the service. */
export function uploadKeyOf(file: File, options: UploadOptions): string {
  const bucket = bucketOf(options);
  const keysOfFile = keys.get(file) ?? new Map<string, string>();
  keys.set(file, keysOfFile);
  const key = keysOfFile.get(bucket) ?? crypto.randomUUID();
  keysOfFile.set(bucket, key);
  return key;
}

export function releaseUploadKey(file: File, options: UploadOptions): void {
  const keysOfFile = keys.get(file);
  keysOfFile?.delete(bucketOf(options));
  if (keysOfFile?.size === 0) keys.delete(file);
}
