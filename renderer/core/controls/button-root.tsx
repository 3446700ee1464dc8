import { type ComponentProps, type FocusEvent, type MouseEvent, useState } from 'react';

type Props = ComponentProps<'button'> & { 'data-loading'?: boolean };

/**
 * The element of every button. One that is busy, or has nothing left to do once it was pressed, keeps the focus, which
 * it would lose if it were disabled.
 */
export function ButtonRoot({ disabled, onClick, onFocus, onBlur, type = 'button', ...button }: Props) {
  const [hasFocus, setHasFocus] = useState(false);
  const isBusy = button['data-loading'] === true;
  const isDone = disabled && hasFocus && !isBusy;
  const isHeld = isBusy || isDone;
  const follow = ({ currentTarget }: FocusEvent) => setHasFocus(currentTarget === document.activeElement);
  return (
    <button
      {...button}
      type={type}
      disabled={disabled && !isHeld}
      aria-disabled={isHeld || button['aria-disabled']}
      data-done={isDone || undefined}
      onClick={isHeld ? ignore : onClick}
      onFocus={(event) => {
        follow(event);
        onFocus?.(event);
      }}
      onBlur={(event) => {
        follow(event);
        onBlur?.(event);
      }}
    />
  );
}

/** Enter in a field presses the form's button too. */
function ignore(event: MouseEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
