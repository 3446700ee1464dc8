import type { MouseEvent } from 'react';

/**
 * Whether a click on a link just follows it. With another button or a key held it asks for something else, such as a
 * new window.
 */
export const isPlainClick = ({ button, metaKey, ctrlKey, shiftKey, altKey }: MouseEvent) =>
  !(button || metaKey || ctrlKey || shiftKey || altKey);
