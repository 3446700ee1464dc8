import { type AxiosError, isAxiosError } from 'axios';

const staleKeys = [
  '.versionConflict',
  '.editorVersionConflict',
  '.containerConflict',
  '.stepVersionConflict',
  '.aiDraftApply.version',
];

/** Whether the service refused because of the version alone: a taken name is a 409 too. */
export function isStaleVersion(error: unknown): error is AxiosError {
  if (!isAxiosError(error) || error.response?.status !== 409) return false;
  const key = String((error.response.data as { messageKey?: unknown } | undefined)?.messageKey);
  return staleKeys.some((ending) => key.endsWith(ending));
}
