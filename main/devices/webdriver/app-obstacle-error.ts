/** What only the tester can change, before a session with the app makes sense. */
type AppObstacle =
  | 'APP_NOT_INSTALLED'
  /** A physical iPhone never gives up the data of an app that stays on it. */
  | 'APP_DATA_NOT_CLEARABLE';

/** No session was begun, as the app isn't as the session needs it. */
export class AppObstacleError extends Error {
  override readonly name = 'AppObstacleError';

  constructor(obstacle: AppObstacle) {
    super(obstacle);
  }
}
