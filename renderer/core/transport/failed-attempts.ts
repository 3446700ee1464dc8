/** Called for an attempt that failed and is to be repeated. One that throws lets the failure stand instead. */
type Report = (error: unknown) => void;

export const letStand: Report = (error) => {
  throw error;
};

let present: Report | undefined;

/** Who wants to know of the failed attempts of a request that starts now. */
export const presentReport = (): Report | undefined => present;

/** Has `report` called for each attempt that fails and is repeated, of the requests that `start` sends at once. */
export function reportingAttempts<Result>(report: Report | undefined, start: () => Result): Result {
  const outer = present;
  present = report;
  try {
    return start();
  } finally {
    present = outer;
  }
}
