import { getRequestEpoch } from './request-epoch.ts';

/**
 * Runs a call for the present session. If another session takes over meanwhile, its result is dropped and
 * `sessionChanged` thrown.
 */
export async function withinSession<Result>(
  call: () => Promise<Result>,
  sessionChanged: () => Error,
): Promise<Result> {
  const epoch = getRequestEpoch();
  const result = await call();
  if (getRequestEpoch() !== epoch) throw sessionChanged();
  return result;
}
