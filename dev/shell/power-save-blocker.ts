import type { PowerSaveBlocker } from 'electron';

/** What keeps this computer from falling asleep, in name only. */
const blockers = new Set<number>();
let latest = 0;

export const powerSaveBlocker = {
  start: () => {
    latest += 1;
    blockers.add(latest);
    return latest;
  },
  stop: (id: number) => blockers.delete(id),
  isStarted: (id: number) => blockers.has(id),
} satisfies PowerSaveBlocker;

export const isKeptAwake = (): boolean => blockers.size > 0;
