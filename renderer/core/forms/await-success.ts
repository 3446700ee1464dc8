/**
 * Waits for a write whose mutation shows a failure itself. Unlike a callback given to `mutate`, this also goes on
 * when the screen has gone meanwhile, as after the deletion of its project.
 */
export function awaitSuccess(write: Promise<unknown>): Promise<boolean> {
  return write.then(
    () => true,
    () => false,
  );
}
