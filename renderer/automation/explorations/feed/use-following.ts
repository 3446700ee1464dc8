import { useCallback, useLayoutEffect, useRef, useState } from 'react';

const nearEnd = 40;

/** Keeps a list at its end while it grows, until its reader turns to something else. `marker` changes with each new end. */
export function useFollowing(marker: string) {
  const viewport = useRef<HTMLDivElement>(null);
  const [isFollowing, setIsFollowing] = useState(true);
  const stopFollowing = useCallback(() => setIsFollowing(false), []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the end has moved when the marker has changed.
  useLayoutEffect(() => {
    const list = viewport.current;
    if (isFollowing && list) list.scrollTop = list.scrollHeight;
  }, [marker, isFollowing]);

  return {
    viewport,
    isFollowing,
    setIsFollowing,
    stopFollowing,
    onScroll: () => {
      const list = viewport.current;
      if (list && list.scrollHeight - list.scrollTop - list.clientHeight > nearEnd) stopFollowing();
    },
  };
}
