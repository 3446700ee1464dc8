/** What the application is in the middle of. Whoever starts long work looks here first, and again after waiting. */
export class HostActivity {
  isQuitting = false;
  /** An update waits for the quit to stop everything, then installs. */
  installPending = false;
  /** The main window's page holds text or waits for writes that would be lost if the application ended now. */
  hasOpenWork = false;
  loginInProgress = false;
  loginCancelRequested = false;
  /** Raised whenever the session changes hands, so that work begun under an older one notices. */
  sessionGeneration = 0;
  helperQueryInFlight = false;

  /** During a login or a quit nothing new may begin. */
  get isBusy(): boolean {
    return this.loginInProgress || this.isQuitting;
  }
}
