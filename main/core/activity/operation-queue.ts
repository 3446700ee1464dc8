/** Runs an operation after all earlier ones have settled, and answers its own result or failure. */
export type EnqueueOperation = <Result>(operation: () => Result | Promise<Result>) => Promise<Result>;

/** Puts work that changes the session or holds devices in one line; a failure never stops the line. */
export function createOperationQueue(): EnqueueOperation {
  let tail: Promise<unknown> = Promise.resolve();
  return (operation) => {
    const result = tail.then(operation);
    tail = result.catch(() => {});
    return result;
  };
}
