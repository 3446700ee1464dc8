import { useEffect, useState } from 'react';
import type { Design } from '../core/data/designs/design-records.ts';

/** Clicks in these elements keep the selection. Dialogs and menus belong to the panel that has opened them. */
export const DESIGN_SELECTION_PRESERVE_SELECTOR =
  '[data-design-selection-preserve], [data-panel-type="testcase"], [role="dialog"], [data-portal]';

const none: readonly string[] = [];

/** The selected designs, in the order in which they were chosen. A click outside the panels clears the selection. */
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
