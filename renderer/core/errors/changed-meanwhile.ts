import { AxiosError } from 'axios';

/** A refusal that only the user can settle: somebody else has changed the same fields since the user saw them. */
export class ChangedMeanwhile extends AxiosError {
  /** These fields as they are stored now. */
  readonly theirs: Record<string, unknown>;

  constructor(refusal: AxiosError, theirs: object) {
    super(refusal.message, refusal.code, refusal.config, refusal.request, refusal.response);
    this.theirs = { ...theirs };
  }
}
