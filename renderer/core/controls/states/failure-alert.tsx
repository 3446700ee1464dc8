import { Alert, Button } from '@mantine/core';
import type { ReactNode } from 'react';

type Props = {
  title?: string;
  children: ReactNode;
  /** The text of the button for the one thing that may help. */
  action: string;
  onAction: () => void;
  isBusy?: boolean;
  color?: string;
  className?: string;
};

/** Stands where something could not be shown, says so and offers the way on. */
export function FailureAlert({
  title,
  children,
  action,
  onAction,
  isBusy = false,
  color = 'red',
  className,
}: Props) {
  return (
    // Otherwise all is read out again when its button begins or ends to wait.
    <Alert role="alert" aria-atomic={false} color={color} title={title} className={className}>
      <div>{children}</div>
      <Button variant="default" size="xs" mt="sm" loading={isBusy} onClick={onAction}>
        {action}
      </Button>
    </Alert>
  );
}
