import { type NotificationData, notifications } from '@mantine/notifications';

const id = 'record-saved';

/** Tells of one change at a time: notices of results recorded in quick succession would cover the list. */
export function showSavedNotice(notice: Pick<NotificationData, 'title' | 'message'>): void {
  notifications.hide(id);
  notifications.show({ id, color: 'green', ...notice });
}
