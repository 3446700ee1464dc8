import { getRequestEpoch } from './request-epoch.ts';

/** Runs a call for the present session. Its result is lost when another session took over meanwhile. */
export async function withinSession<Result>(
  call: () => Promise<Result>,
  sessionChanged: () => Error,
): Promise<Result> {
  const epoch = getRequestEpoch();
  const result = await call();
  if (getRequestEpoch() !== epoch) throw sessionChanged();
  return result;
}
