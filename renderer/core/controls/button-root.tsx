import type { ComponentProps, MouseEvent } from 'react';

type Props = ComponentProps<'button'> & { 'data-loading'?: boolean };

/** The element of every button. A busy one keeps the focus, which it would lose if it were disabled. */
export function ButtonRoot({ disabled, onClick, type = 'button', ...button }: Props) {
  const isBusy = button['data-loading'] === true;
  return (
    <button
      {...button}
      type={type}
      disabled={disabled && !isBusy}
      aria-disabled={isBusy || undefined}
      onClick={isBusy ? ignore : onClick}
    />
  );
}

/** Enter in a field presses the form's button too. */
function ignore(event: MouseEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
