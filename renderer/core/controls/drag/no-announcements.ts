import type { Announcements } from '@dnd-kit/core';

/** The drag-and-drop kit speaks English only; the trees tell by themselves what happens. */
export const noAnnouncements: Announcements = {
  onDragStart: () => undefined,
  onDragOver: () => undefined,
  onDragEnd: () => undefined,
  onDragCancel: () => undefined,
};
