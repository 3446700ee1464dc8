import { modals } from '@mantine/modals';
import { notifications } from '@mantine/notifications';
import { type ComponentProps, useEffect } from 'react';
import { MessageDialogs } from '../core/controls/dialogs/message-dialogs.tsx';
import { FailedWritesNotice } from '../core/controls/notices/failed-writes-notice.tsx';
import { Notices } from '../core/controls/notices/notices.tsx';
import { ScreenBoundary } from '../core/controls/states/screen-boundary.tsx';
import { useEndRefusalsOfForms } from '../core/errors/refusal-notice.ts';
import { connectScreens } from './connect-screens.ts';
import { WindowFrame } from './window-frame.tsx';

connectScreens();

/** The window of one session with its dialogs and notices, which end with it. */
export function SignedInWindow(props: ComponentProps<typeof WindowFrame>) {
  useEndRefusalsOfForms();
  useEffect(
    () => () => {
      modals.closeAll();
      notifications.clean();
    },
    [],
  );
  return (
    <MessageDialogs>
      <Notices />
      <FailedWritesNotice />
      <ScreenBoundary>
        <WindowFrame {...props} />
      </ScreenBoundary>
    </MessageDialogs>
  );
}
