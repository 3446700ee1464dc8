import type { KeyboardEvent } from 'react';

/**
 * For a dialog over which another may open, such as a question or the message about a failure. The widget kit would
 * close both with one press of Escape.
 */
export const closedByOwnEscape = (close: () => void) => ({
  closeOnEscape: false,
  onKeyDown: ({ key, target, currentTarget, nativeEvent }: KeyboardEvent<HTMLElement>) => {
    const isOwn = target instanceof Node && currentTarget.contains(target);
    if (key === 'Escape' && isOwn && !nativeEvent.isComposing && !nativeEvent.defaultPrevented) close();
  },
});
