import { useMemo, useState } from 'react';

/**
 * Whether the pointer is over an element. Controls that only show then are only drawn then, as hundreds of hidden icons
 * would slow down scrolling.
 */
export function usePointed() {
  const [isPointed, setIsPointed] = useState(false);
  const pointerProps = useMemo(
    () => ({ onPointerEnter: () => setIsPointed(true), onPointerLeave: () => setIsPointed(false) }),
    [],
  );
  return [isPointed, pointerProps] as const;
}
