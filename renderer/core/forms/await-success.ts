/**
 * Waits for a write whose mutation tells of a failure by itself. Unlike a callback given to `mutate` this also
 * goes on when the screen is gone by then, as after the deletion of its project.
 */
export function awaitSuccess(write: Promise<unknown>): Promise<boolean> {
  return write.then(
    () => true,
    () => false,
  );
}
