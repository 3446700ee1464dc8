import { useMutation } from '@tanstack/react-query';
import { isAxiosError } from 'axios';
import { API_ERROR_KEYS } from '../../errors/api-error-keys.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import type { ApiEnvelope } from '../../transport/require-data.ts';
import { api } from '../service-calls.ts';
import { desktopUploadFile } from './desktop-upload-file.ts';
import type { StoredFile } from './file-references.ts';
import { releaseUploadKey, type UploadOptions, uploadKeyOf } from './upload-keys.ts';

export const deleteFile = (key: string) => api.delete('/file', { key });

/**
 * Stores a file with the service. Another attempt with the same file keeps its key, so that the file is stored once.
 */
export async function uploadServerFile(
  file: File,
  options: UploadOptions = {},
  triesLeft = 2,
): Promise<ApiEnvelope<StoredFile>> {
  try {
    const stored = await desktopUploadFile(file, options, uploadKeyOf(file, options));
    releaseUploadKey(file, options);
    return stored;
  } catch (error) {
    if (!isSessionEnded(error)) throw error;
    // The service has ended the session of this key; one more try begins a new one.
    releaseUploadKey(file, options);
    if (triesLeft === 1) throw error;
    return uploadServerFile(file, options, triesLeft - 1);
  }
}

function isSessionEnded(error: unknown): boolean {
  return (
    isAxiosError(error) &&
    error.response?.data?.messageKey === API_ERROR_KEYS.fileUploadSessionRestartRequired
  );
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
