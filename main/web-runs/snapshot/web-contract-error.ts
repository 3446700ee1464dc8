/** What the service froze for a run does not hold together. */
export class WebContractError extends Error {
  override readonly name = 'WebContractError';
  readonly code: WebContractCode;

  constructor(code: WebContractCode) {
    super(code);
    this.code = code;
  }
}

export type WebContractCode =
  | 'STEP_MAPPING_INVALID'
  | 'DESTINATION_INVALID'
  | 'DESTINATION_OUTSIDE_ENVIRONMENT'
  | 'EVIDENCE_HASH_MISMATCH'
  | 'EVIDENCE_CAPACITY';
