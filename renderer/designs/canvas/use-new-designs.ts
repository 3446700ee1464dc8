import { useEffect, useMemo, useState } from 'react';
import type { Design } from '../../core/data/designs/design-records.ts';
import { readStored, writeStored } from '../../core/session/page-storage.ts';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';

const none: ReadonlySet<string> = new Set();

/** The ids of the designs that have come since somebody last saw this canvas; none when nobody ever did. */
export function useNewDesigns(
  designs: readonly Design[],
  { isShown, isRemembered }: { isShown: boolean; isRemembered: boolean },
): ReadonlySet<string> {
  const { serverUrl, userId } = useDesktopScope();
  const key = `vostrel:designs-seen:${JSON.stringify([serverUrl, userId, designs[0]?.projectId])}`;
  const [seenUntil, setSeenUntil] = useState(() => readStored(key));
  useEffect(() => {
    if (!isRemembered) return;
    const seen = readStored(key);
    if (!isShown) return setSeenUntil(seen);
    // Never an earlier time: a filter may hide the newest ones.
    const times = [seen ?? '', ...designs.map(({ createdAt }) => createdAt)];
    writeStored(key, times.toSorted().at(-1) ?? null);
  }, [designs, key, isShown, isRemembered]);
  return useMemo(() => {
    if (seenUntil === null || !isRemembered) return none;
    const fresh = designs.filter(({ createdAt }) => createdAt > seenUntil);
    return fresh.length > 0 ? new Set(fresh.map(({ id }) => id)) : none;
  }, [designs, seenUntil, isRemembered]);
}
