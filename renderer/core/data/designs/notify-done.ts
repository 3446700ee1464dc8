import { notifications } from '@mantine/notifications';
import { translate } from '../../errors/translate.ts';

export type DoneNotice =
  | `designs.notification.${'create' | 'update'}`
  | `rules.notification.${'create' | 'update' | 'delete' | 'save' | 'reorder'}`
  | `rules.group.notification.${'create' | 'update' | 'clear' | 'delete'}`;

/** Says that something was stored, in the texts of this family. */
export function notifyDone(notice: DoneNotice, autoClose?: number): void {
  const [title, message] = (['title', 'message'] as const).map((part) => translate(`${notice}.${part}`, ''));
  // Many writes in a row would cover the page; while a notice stands, its like is not added.
  notifications.show({
    id: `done:${title}`,
    title,
    message,
    color: 'green',
    ...(autoClose && { autoClose }),
  });
}
