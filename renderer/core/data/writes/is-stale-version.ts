import { type RequestFailure, refusalOf, statusOf } from '../../transport/request-failure.ts';

const staleKeys = [
  '.versionConflict',
  '.editorVersionConflict',
  '.containerConflict',
  '.stepVersionConflict',
  '.aiDraftApply.version',
];

/** Whether the service refused because of the version alone: a taken name is a 409 too. */
export function isStaleVersion(error: unknown): error is RequestFailure {
  if (statusOf(error) !== 409) return false;
  const key = String(refusalOf(error).messageKey);
  return staleKeys.some((ending) => key.endsWith(ending));
}
