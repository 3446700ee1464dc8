/** Called for a failed attempt that is about to be repeated. By throwing it prevents the repetition. */
type Report = (error: unknown) => void;

export const failAtOnce: Report = (error) => {
  throw error;
};

let current: Report | undefined;

/** The report for requests that are started right now. */
export const currentReport = (): Report | undefined => current;

/** Calls `start`, and has `report` called for each failed attempt of the requests that it sends at once. */
export function reportingAttempts<Result>(report: Report | undefined, start: () => Result): Result {
  const outer = current;
  current = report;
  try {
    return start();
  } finally {
    current = outer;
  }
}
