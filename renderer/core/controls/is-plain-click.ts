import type { MouseEvent } from 'react';

/** With another button or a key held, a click on a link asks for something else than to go there. */
export const isPlainClick = ({ button, metaKey, ctrlKey, shiftKey, altKey }: MouseEvent) =>
  !(button || metaKey || ctrlKey || shiftKey || altKey);
