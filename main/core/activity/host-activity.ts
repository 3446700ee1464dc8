/** What the application is in the middle of. Whoever starts long work looks here first, and again after waiting. */
export class HostActivity {
  isQuitting = false;
  /** An update waits for the quit to stop everything, then installs. */
  installPending = false;
  /** The main window's page holds unsaved text, or waits for the service to save something. */
  isPageUnsaved = false;
  /** The main window's page has tests run one after another. */
  isBatchRunning = false;
  /** An export is on its way into its file. */
  isSavingFile = false;
  loginInProgress = false;
  loginCancelRequested = false;
  /** Raised whenever the session changes hands, so that work begun under an older one notices. */
  sessionGeneration = 0;
  helperQueryInFlight = false;

  /** Whether something would be lost if the application ended now. */
  get hasOpenWork(): boolean {
    return this.isPageUnsaved || this.isSavingFile;
  }

  /** During a login or a quit nothing new may begin. */
  get isBusy(): boolean {
    return this.loginInProgress || this.isQuitting;
  }
}
