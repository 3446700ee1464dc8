import type { Locator } from 'playwright-core';
import { isSingle } from './is-single.ts';
import { isRefusedAsSeveral, late, until } from './until.ts';

/**
 * Lets the driver act on an element. While one page fades into the next there may be two of it again, and then the driver
 * touches neither. Whatever else goes wrong may have been noticed by the site, and isn't done again.
 */
export async function actOnSingle<Result>(
  target: Locator,
  act: () => Promise<Result>,
  signal: AbortSignal,
): Promise<Result> {
  for (;;) {
    try {
      return await act();
    } catch (error) {
      if (!isRefusedAsSeveral(error)) throw error;
    }
    await until(async () => {
      if (!(await isSingle(target))) throw late();
    }, signal);
  }
}
