import { useMutation } from '@tanstack/react-query';
import { API_ERROR_KEYS } from '../../errors/api-error-keys.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { refusalOf } from '../../transport/request-failure.ts';
import { type ApiEnvelope, requireData } from '../../transport/require-data.ts';
import { api } from '../service-calls.ts';
import type { StoredFile } from './file-references.ts';
import { releaseUploadKey, type UploadOptions, uploadKeyOf } from './upload-keys.ts';

export type UploadHandler = (
  file: File,
  options: UploadOptions,
  idempotencyKey: string,
) => Promise<ApiEnvelope<StoredFile>>;

type UploadSession =
  | { status: 'READY'; file: StoredFile }
  | { status: 'PENDING'; uploadId: string; url: string; fields: Record<string, string> };

type UploadSessionRequest = UploadOptions & {
  idempotencyKey: string;
  contentType: string;
  size: number;
  checksumSha256: string;
};

let uploadHandler: UploadHandler | undefined;

/** Hands all uploads to the host, which runs the same protocol with the user's session. */
export function setUploadHandler(handler: UploadHandler | undefined): void {
  uploadHandler = handler;
}

export const createUploadSession = async (body: UploadSessionRequest) =>
  requireData((await api.post<UploadSession>('/file/upload-sessions', body)).data);

export const completeUploadSession = (uploadId: string) =>
  api.post<StoredFile>(`/file/upload-sessions/${encodeURIComponent(uploadId)}/complete`);

export const deleteFile = (key: string) => api.delete('/file', { key });

/** Stores a file with the service. A failed upload of the same file goes on under its old key. */
export async function uploadServerFile(
  file: File,
  options: UploadOptions = {},
): Promise<ApiEnvelope<StoredFile>> {
  const handler = uploadHandler;
  const stored = handler
    ? await withFreshKeyOnce(file, options, (key) => handler(file, options, key))
    : await uploadFromPage(file, options);
  releaseUploadKey(file, options);
  return stored;
}

/** The service may have ended the session of a key; one more try then begins a new one. */
async function withFreshKeyOnce<Result>(
  file: File,
  options: UploadOptions,
  attempt: (idempotencyKey: string) => Promise<Result>,
  triesLeft = 2,
): Promise<Result> {
  try {
    return await attempt(uploadKeyOf(file, options));
  } catch (error) {
    if (!isSessionEnded(error)) throw error;
    releaseUploadKey(file, options);
    if (triesLeft === 1) throw error;
    return withFreshKeyOnce(file, options, attempt, triesLeft - 1);
  }
}

const isSessionEnded = (error: unknown) =>
  refusalOf(error).messageKey === API_ERROR_KEYS.fileUploadSessionRestartRequired;

async function uploadFromPage(file: File, options: UploadOptions): Promise<ApiEnvelope<StoredFile>> {
  const checksumSha256 = await sha256Base64(file);
  const session = await withFreshKeyOnce(file, options, (idempotencyKey) =>
    createUploadSession({
      idempotencyKey,
      contentType: file.type,
      size: file.size,
      checksumSha256,
      ...options,
    }),
  );
  if (session.status === 'READY') return { code: 200, data: session.file };

  const form = new FormData();
  for (const [name, value] of Object.entries(session.fields)) form.append(name, value);
  form.append('file', file);
  const reply = await fetch(session.url, { method: 'POST', body: form });
  if (!reply.ok) throw new Error(`S3 direct upload failed (${reply.status}).`);
  return completeUploadSession(session.uploadId);
}

export async function sha256Base64(file: File): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', await file.arrayBuffer());
  return btoa(String.fromCharCode(...new Uint8Array(digest)));
}

export function useUploadFile() {
  return useMutation({
    mutationFn: ({
      file,
      projectId,
      purpose,
    }: UploadOptions & { file: File; suppressErrorModal?: boolean }) =>
      uploadServerFile(file, { projectId, purpose }),
    onError: (error, { suppressErrorModal }) => {
      if (!suppressErrorModal) showApiErrorModal(error);
    },
  });
}
