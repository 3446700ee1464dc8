/** One boot on its way: it has a time limit, and somebody for whom it is done. */
export type Boot = {
  signal: AbortSignal;
  /** Fails once the time is up or the user is gone; asked between the steps. */
  assertWanted: () => Promise<void>;
};
