import type { ComponentProps, ReactNode } from 'react';

type Props = ComponentProps<'button'> & {
  label: string;
  /** The title of the row, as many rows have a button of the same label. */
  subject: string;
  children: ReactNode;
  /** Only the row that has the focus takes part in the order of the Tab key. */
  isReachable: boolean;
  /** Stays out of sight until the row is pointed at or has the focus. */
  isQuiet?: boolean;
};

/** An icon in a row; plain, as a scrolled list draws hundreds of them. */
export function RowButton({ label, subject, isReachable, isQuiet, className = '', ...props }: Props) {
  return (
    <button
      type="button"
      className={`vostrel-testcase-tree__row-button ${className}`.trimEnd()}
      aria-label={`${label}: ${subject}`}
      data-tooltip={label}
      data-quiet={isQuiet || undefined}
      tabIndex={isReachable ? 0 : -1}
      {...props}
    />
  );
}
