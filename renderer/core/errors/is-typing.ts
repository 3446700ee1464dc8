/** Whether the user is at a text field: a dialog that opened now would take the next letters. */
export function isTyping(): boolean {
  const field = document.activeElement;
  if (field instanceof HTMLInputElement) return !field.readOnly && !keylessTypes.has(field.type);
  if (field instanceof HTMLTextAreaElement) return !field.readOnly;
  return field instanceof HTMLElement && field.isContentEditable;
}

const keylessTypes = new Set(['button', 'checkbox', 'file', 'image', 'radio', 'range', 'reset', 'submit']);
