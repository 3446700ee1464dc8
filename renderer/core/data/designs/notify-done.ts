import { notifications } from '@mantine/notifications';
import { translate } from '../../errors/translate.ts';

export type DoneNotice =
  | `designs.notification.${'create' | 'update'}`
  | `rules.notification.${'create' | 'update' | 'delete' | 'save' | 'reorder'}`
  | `rules.group.notification.${'create' | 'update' | 'clear' | 'delete'}`;

/** Says that something was stored, in the texts of this family. */
export function notifyDone(notice: DoneNotice, autoClose?: number): void {
  const [title, message] = (['title', 'message'] as const).map((part) => translate(`${notice}.${part}`, ''));
  notifications.show({ title, message, color: 'green', ...(autoClose && { autoClose }) });
}
