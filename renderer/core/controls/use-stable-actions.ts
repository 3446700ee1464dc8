import { useLayoutEffect, useMemo, useRef } from 'react';

type Action = ((...values: never[]) => unknown) | undefined;

/**
 * The same actions as functions that never change, so that rows aren't drawn anew when the caller makes its functions
 * again. An action that is missing stays missing.
 */
export function useStableActions<Actions extends Record<string, Action>>(actions: Actions): Actions {
  const latest = useRef(actions);
  useLayoutEffect(() => {
    latest.current = actions;
  });
  const names = Object.keys(actions)
    .filter((name) => actions[name])
    .join();
  return useMemo(() => {
    const stable = (name: string) =>
      [name, (...values: never[]) => latest.current[name]?.(...values)] as const;
    return Object.fromEntries(names ? names.split(',').map(stable) : []) as Actions;
  }, [names]);
}
