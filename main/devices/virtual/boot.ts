/** A boot that is under way, and what ends it early. */
export type Boot = {
  signal: AbortSignal;
  /** Fails once the time is up or the user is gone; asked between the steps. */
  assertWanted: () => Promise<void>;
};
