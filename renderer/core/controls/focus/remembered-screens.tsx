import { createContext, type ReactNode, use, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { isFocusLost } from './is-focus-lost.ts';

/** A screen that was gone through, with what is to be found there again. */
type Place = { path: string; kept: Map<string, unknown> };

type Way = {
  /** From the first screen to the current one. */
  places: readonly Place[];
  /** The path of the screen from which the user came back. */
  left?: string;
};

const CurrentWay = createContext<Way>({ places: [] });

type Props = {
  /** Of the current screen; that of a record's screen ends in its id. */
  path: string;
  children: ReactNode;
};

/** Lets screens that are mounted anew for each path be found as they were left, for whoever comes back to them. */
export function RememberedScreens({ path, children }: Props) {
  const [way, setWay] = useState<Way>(() => goOn({ places: [] }, path));
  if (way.places.at(-1)?.path !== path) setWay(goOn(way, path));
  return <CurrentWay value={way}>{children}</CurrentWay>;
}

function goOn({ places }: Way, path: string): Way {
  const known = places.findIndex((place) => place.path === path);
  if (known === -1) return { places: [...places, { path, kept: new Map() }] };
  return { places: places.slice(0, known + 1), left: places.at(-1)?.path };
}

/** For what opens a record in a list: who comes back from there goes on at it, not at the top of the list. */
export function useReturnFocus<Target extends HTMLElement>(recordId: string) {
  const target = useRef<Target>(null);
  const isLeft = use(CurrentWay).left?.split('/').at(-1) === recordId;
  // At once with the list, or a quick key would reach nothing.
  useLayoutEffect(() => {
    if (isLeft && isFocusLost()) target.current?.focus();
  }, [isLeft]);
  return target;
}

/** State of a list that outlives a look into one of its records. */
export function useReturnState<State>(name: string, first: State) {
  const { places } = use(CurrentWay);
  const [kept] = useState(() => places.at(-1)?.kept);
  const [state, setState] = useState(() => (kept?.has(name) ? (kept.get(name) as State) : first));
  useEffect(() => {
    kept?.set(name, state);
  }, [kept, name, state]);
  return [state, setState] as const;
}
