import { failedRequest, noteFailedRequest } from '../transport/failed-request.ts';
import { RequestFailure } from '../transport/request-failure.ts';

/** A refusal that only the user can settle: somebody else has changed the same fields since the user saw them. */
export class ChangedMeanwhile extends RequestFailure {
  /** These fields as they are stored now. */
  readonly theirs: Record<string, unknown>;

  constructor(refusal: RequestFailure, theirs: object) {
    super(refusal.message, refusal);
    noteFailedRequest(this, failedRequest(refusal));
    this.theirs = { ...theirs };
  }
}

let choices = 0;

/** To be called by a form that lets the user choose between both values, until the returned function is called. */
export function offerChoice(): () => void {
  choices += 1;
  return () => {
    choices -= 1;
  };
}

/** Whether a form shows this refusal itself, with the way out. */
export const isShownByForm = (error: unknown): boolean => error instanceof ChangedMeanwhile && choices > 0;
