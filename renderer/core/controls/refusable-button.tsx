import { Button, type ButtonProps, Tooltip, VisuallyHidden } from '@mantine/core';
import { useId } from 'react';

type Props = ButtonProps & {
  /** Why the button can't be used now. */
  refusal: string | undefined;
  onClick: () => void;
};

/** A button that says why it can't be used: to the mouse, on keyboard focus and to screen readers. */
export function RefusableButton({ refusal, ...button }: Props) {
  const id = useId();
  return (
    <Tooltip
      label={refusal}
      disabled={!refusal}
      events={{ hover: true, focus: true, touch: false }}
      multiline
      maw={320}
    >
      {/* A disabled button takes neither the mouse nor the focus. */}
      <span
        className="vostrel-refusable-button"
        {...(refusal && { role: 'group', tabIndex: 0, 'aria-describedby': id })}
      >
        <Button {...button} disabled={Boolean(refusal)} />
        {refusal && <VisuallyHidden id={id}>{refusal}</VisuallyHidden>}
      </span>
    </Tooltip>
  );
}
