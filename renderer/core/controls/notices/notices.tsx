import { MantineThemeProvider } from '@mantine/core';
import { Notifications } from '@mantine/notifications';
import { type MouseEvent, useMemo } from 'react';
import { useTranslation } from '../../language/use-translation.ts';
import { messageMark, returnFocus } from '../focus/held-focus.ts';

/**
 * The notices of the window. They take the focus from nobody: a press with the mouse leaves it where the user types,
 * and a notice that is closed by keyboard gives it back.
 */
export function Notices() {
  const { t } = useTranslation();
  const theme = useMemo(() => {
    const closeButtonProps = { 'aria-label': t('common.close') };
    return { components: { Notification: { defaultProps: { closeButtonProps } } } };
  }, [t]);
  return (
    <MantineThemeProvider theme={theme}>
      {/* At the top, as the user goes on working in the lower part of the window. */}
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
    </MantineThemeProvider>
  );
}

const buttonOf = ({ target }: MouseEvent) => (target instanceof Element ? target.closest('button') : null);
