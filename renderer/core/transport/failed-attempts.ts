/** Called for a failed attempt that is about to be repeated. By throwing it prevents the repetition. */
type Report = (error: unknown) => void;

export const letStand: Report = (error) => {
  throw error;
};

let present: Report | undefined;

/** The report for requests that are started right now. */
export const presentReport = (): Report | undefined => present;

/** Calls `start`, and has `report` called for each failed attempt of the requests that it sends at once. */
export function reportingAttempts<Result>(report: Report | undefined, start: () => Result): Result {
  const outer = present;
  present = report;
  try {
    return start();
  } finally {
    present = outer;
  }
}
