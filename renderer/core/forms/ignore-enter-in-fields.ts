import type { KeyboardEvent } from 'react';

/**
 * For forms whose submit costs money or can't be taken back: Enter in a tick box or a list would submit them, too, and
 * only the button may. The fields of a dialog that was opened from the form keep their Enter.
 */
export function ignoreEnterInFields(event: KeyboardEvent<HTMLFormElement>): void {
  const { target, currentTarget, key } = event;
  const isField = target instanceof HTMLInputElement && currentTarget.contains(target);
  if (key === 'Enter' && isField) event.preventDefault();
}
