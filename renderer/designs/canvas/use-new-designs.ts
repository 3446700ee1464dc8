import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { Design } from '../../core/data/designs/design-records.ts';
import { readStored, writeStored } from '../../core/session/page-storage.ts';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';

const none: ReadonlySet<string> = new Set();

/**
 * The ids of the designs that have come since somebody last touched this canvas, none when nobody ever saw it; and what
 * to call at a touch. A mere look doesn't count, or the next one would miss what the first has found.
 */
export function useNewDesigns(
  designs: readonly Design[],
  { isShown, isRemembered }: { isShown: boolean; isRemembered: boolean },
): { newIds: ReadonlySet<string>; markSeen: () => void } {
  const { serverUrl, userId } = useDesktopScope();
  const key = `vostrel:designs-seen:${JSON.stringify([serverUrl, userId, designs[0]?.projectId])}`;
  const [seenUntil, setSeenUntil] = useState(() => readStored(key));
  const marked = useRef<readonly Design[]>(null);
  const markSeen = useCallback(() => {
    if (!isRemembered || marked.current === designs) return;
    marked.current = designs;
    // Never an earlier time: a filter may hide the newest ones.
    const times = [readStored(key) ?? '', ...designs.map(({ createdAt }) => createdAt)];
    writeStored(key, times.toSorted().at(-1) ?? null);
  }, [designs, key, isRemembered]);
  useEffect(() => {
    if (!isShown) setSeenUntil(readStored(key));
    else if (readStored(key) === null) markSeen();
  }, [key, isShown, markSeen]);
  const newIds = useMemo(() => {
    if (seenUntil === null || !isRemembered) return none;
    const fresh = designs.filter(({ createdAt }) => createdAt > seenUntil);
    return fresh.length > 0 ? new Set(fresh.map(({ id }) => id)) : none;
  }, [designs, seenUntil, isRemembered]);
  return { newIds, markSeen };
}
