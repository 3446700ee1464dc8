import { useCallback, useLayoutEffect, useRef, useState } from 'react';

const nearEnd = 40;

const sizeOf = ({ clientWidth, clientHeight }: HTMLElement) => `${clientWidth} ${clientHeight}`;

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

  const seenSize = useRef('');
  useLayoutEffect(() => {
    const list = viewport.current;
    if (!isFollowing || !list) return undefined;
    const observer = new ResizeObserver(() => {
      seenSize.current = sizeOf(list);
      list.scrollTop = list.scrollHeight;
    });
    observer.observe(list);
    return () => observer.disconnect();
  }, [isFollowing]);

  return {
    viewport,
    isFollowing,
    setIsFollowing,
    stopFollowing,
    onScroll: () => {
      const list = viewport.current;
      // A list that changes its size scrolls by itself, which is no wish of its reader.
      if (!list || sizeOf(list) !== seenSize.current) return;
      if (list.scrollHeight - list.scrollTop - list.clientHeight > nearEnd) stopFollowing();
    },
  };
}
