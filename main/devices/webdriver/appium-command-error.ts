/** The automation server refused a command. Its own words are left out: they may quote what is on the screen. */
export class AppiumCommandError extends Error {
  override readonly name = 'AppiumCommandError';
  /** Whether the server no longer knows the session that the command was for. */
  readonly isSessionGone: boolean;
  /** Whether the element has left the screen since it was found. */
  readonly isElementGone: boolean;

  constructor(status: number, reason: unknown) {
    super(`Appium command failed (HTTP ${status})`);
    this.isSessionGone = status === 404 && reason === 'invalid session id';
    this.isElementGone = status === 404 && reason === 'stale element reference';
  }
}
