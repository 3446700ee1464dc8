import { useCallback, useLayoutEffect, useRef, useState } from 'react';

const nearEnd = 40;

const sizeOf = ({ clientWidth, clientHeight }: HTMLElement) => `${clientWidth} ${clientHeight}`;

/** Keeps a growing list scrolled to its end until the user scrolls away. `marker` changes with each new end. */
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
      // A change of its size also scrolls the list; only the user's own scrolling counts.
      if (!list || sizeOf(list) !== seenSize.current) return;
      if (list.scrollHeight - list.scrollTop - list.clientHeight > nearEnd) stopFollowing();
    },
  };
}
