import { Button, type ButtonProps } from '@mantine/core';
import type { AriaAttributes } from 'react';
import { useOnlineStatus } from '../transport/online-status.ts';

type Props = ButtonProps & Pick<AriaAttributes, 'aria-keyshortcuts'>;

/** Sends a form. It alone waits while the computer is offline: the fields stay as they are. */
export function SubmitButton({ disabled, ...button }: Props) {
  const isOnline = useOnlineStatus();
  return <Button {...button} type="submit" disabled={disabled || !isOnline} />;
}
