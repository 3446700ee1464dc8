import { createContext, type ReactNode, use, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useKeptPlace } from '../../session/kept-work.ts';
import { isFocusLost } from './is-focus-lost.ts';

/** A screen on the way to the current one, with the state that it gets back when the user returns to it. */
type Place = { path: string; kept: Map<string, unknown> };

type Way = {
  /** From the first screen to the current one. */
  places: readonly Place[];
  /** The path of the screen from which the user came back. */
  left?: string;
};

const CurrentWay = createContext<Way>({ places: [] });

type Props = {
  /** The current screen's path; that of a record's screen ends in the record's id. */
  path: string;
  children: ReactNode;
};

/** Remembers how each screen was left, so that the user finds it like that again although it is mounted anew. */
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

/** The record from whose screen the user came back, as its row has to be there to get the focus. */
export const useLeftRecord = () => use(CurrentWay).left?.split('/').at(-1);

/** For the control that opens a record of a list: it gets the focus when the user comes back from that record. */
export function useReturnFocus<Target extends HTMLElement>(recordId: string) {
  const target = useRef<Target>(null);
  const isLeft = useLeftRecord() === recordId;
  // Before the list is painted, or a quick key would reach nothing.
  useLayoutEffect(() => {
    if (isLeft && isFocusLost()) target.current?.focus();
  }, [isLeft]);
  return target;
}

/**
 * State of a list that outlives a look into one of its records, and the end of a session in which something was being
 * written beside the list.
 */
export function useReturnState<State>(name: string, first: State) {
  const { places } = use(CurrentWay);
  const [place] = useState(() => places.at(-1));
  const kept = place?.kept;
  const [state, setState] = useKeptPlace(
    `${name} of ${place?.path}`,
    kept?.has(name) ? (kept.get(name) as State) : first,
  );
  useEffect(() => {
    kept?.set(name, state);
  }, [kept, name, state]);
  return [state, setState] as const;
}
