import { RequestFailure } from '../../../core/transport/request-failure.ts';

/** Whether the service gave no answer, or only one that says it is out of order. */
export function isSilence(error: unknown): boolean {
  // What the main process could not send comes back as a plain error.
  if (!(error instanceof RequestFailure)) return error instanceof Error && error.name === 'Error';
  const { status = 0 } = error;
  return status === 0 || status >= 500;
}
