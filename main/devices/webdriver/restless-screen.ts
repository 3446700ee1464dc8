/** How long the driver may wait for a screen to rest. */
export const longestRestMs = 3000;

/**
 * Android's driver waits for the screen to rest not only before a search, but also before each thing that it reads or does
 * of what was found, some eight times for one tap. Once a search has waited in vain, the commands after it don't wait.
 */
export class RestlessScreen {
  #isKnown = false;

  /** `limitRest` tells the driver for how many milliseconds it may wait. */
  async look<Result>(
    readScreen: () => Promise<Result>,
    limitRest: (limitMs: number) => Promise<unknown>,
  ): Promise<Result> {
    const note = (isRestless: boolean) =>
      limitRest(isRestless ? 0 : longestRestMs).then(
        () => {
          this.#isKnown = isRestless;
        },
        // If the session is gone, the next command tells.
        () => {},
      );
    if (this.#isKnown) await note(false);
    const start = performance.now();
    const result = await readScreen();
    if (performance.now() - start >= longestRestMs) await note(true);
    return result;
  }
}
