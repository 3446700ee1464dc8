import { useEffect, useState } from 'react';
import type { Design } from '../core/data/designs/design-records.ts';

/** Where a click leaves the selection as it is; what floats belongs to the panel that has opened it. */
export const DESIGN_SELECTION_PRESERVE_SELECTOR =
  '[data-design-selection-preserve], [data-panel-type="testcase"], [role="dialog"], [data-portal]';

const none: readonly string[] = [];

/** The designs that the user has chosen, in that order. A click beside the panels lets go of them. */
export function useDesignSelection(designs: readonly Design[] | undefined) {
  const [chosenIds, choose] = useState(none);
  const known = designs && new Set(designs.map(({ id }) => id));
  const hasLostSome = known && chosenIds.some((id) => !known.has(id));
  const selectedIds = hasLostSome ? chosenIds.filter((id) => known.has(id)) : chosenIds;
  if (hasLostSome) choose(selectedIds);

  const hasSelection = selectedIds.length > 0;
  useEffect(() => {
    if (!hasSelection) return undefined;
    const letGo = ({ button, target }: PointerEvent) => {
      const isOutside = target instanceof Element && !target.closest(DESIGN_SELECTION_PRESERVE_SELECTOR);
      if (button === 0 && isOutside) choose(none);
    };
    window.addEventListener('pointerdown', letGo, { capture: true });
    return () => window.removeEventListener('pointerdown', letGo, { capture: true });
  }, [hasSelection]);

  return {
    selectedIds,
    toggle: ({ id }: Design) =>
      choose((ids) => (ids.includes(id) ? ids.filter((one) => one !== id) : [...ids, id])),
    deselect: (dropped: readonly string[]) => choose((ids) => ids.filter((id) => !dropped.includes(id))),
  };
}
