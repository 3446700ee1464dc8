/** What stopping every local run has come to. */
export type RunCancelReply = {
  /** Whether anything was running. */
  cancelled: boolean;
  message: string;
  stopConfirmed: boolean;
  messageKey:
    | 'desktopExecution.stopUnconfirmed'
    | 'desktopExecution.stopRequested'
    | 'desktopExecution.noActiveExecution';
};
