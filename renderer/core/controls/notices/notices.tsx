import { Notifications } from '@mantine/notifications';
import type { MouseEvent } from 'react';
import { messageMark, returnFocus } from '../focus/held-focus.ts';

/**
 * The notices of the window. They take the focus from nobody: a press with the mouse leaves it where the user types,
 * and a notice that is closed by keyboard gives it back.
 */
export function Notices() {
  return (
    // At the top, as the user goes on working in the lower part of the window.
    <Notifications
      position="top-center"
      className="vostrel-desktop-notification"
      classNames={{ notification: 'vostrel-desktop-notification__item' }}
      {...messageMark}
      onMouseDown={(event) => {
        if (buttonOf(event)) event.preventDefault();
      }}
      onClick={(event) => {
        const isPressedByKey = event.detail === 0;
        if (isPressedByKey && buttonOf(event)?.matches('.mantine-Notification-closeButton')) returnFocus();
      }}
    />
  );
}

const buttonOf = ({ target }: MouseEvent) => (target instanceof Element ? target.closest('button') : null);
