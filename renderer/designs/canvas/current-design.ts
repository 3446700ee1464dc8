import { createContext, useContext, useSyncExternalStore } from 'react';

/**
 * The design that the keyboard is at. Only its own buttons and lines are stops of the Tab key, or a large canvas
 * would have thousands of them.
 */
export class CurrentDesign {
  private id: string | null = null;
  private readonly listeners = new Set<() => void>();

  readonly get = () => this.id;

  readonly set = (id: string) => {
    if (id === this.id) return;
    this.id = id;
    for (const listener of this.listeners) listener();
  };

  readonly subscribe = (listener: () => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };
}

export const CurrentDesignContext = createContext(new CurrentDesign());

/** The tab index of what belongs to these designs. */
export function useTabIndex(...designIds: string[]): 0 | -1 {
  const current = useContext(CurrentDesignContext);
  return useSyncExternalStore(current.subscribe, () => (designIds.includes(current.get() ?? '') ? 0 : -1));
}
