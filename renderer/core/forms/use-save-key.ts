import { type RefObject, useEffect } from 'react';
import { isDialogOpen } from '../controls/dialogs/is-dialog-open.ts';

/** Ctrl+S or ⌘S saves from anywhere, as a form's button may lie behind hundreds of fields. */
export function useSaveKey(form: RefObject<HTMLFormElement | null>): void {
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      const isSave = (event.ctrlKey || event.metaKey) && !event.altKey && event.code === 'KeyS';
      if (!isSave || event.isComposing || isDialogOpen() || !form.current?.checkVisibility()) return;
      event.preventDefault();
      if (event.repeat) return;
      leaveField(form.current);
      form.current.requestSubmit();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, [form]);
}

/** A label that is still being typed is added only when its field is left. */
function leaveField(form: HTMLFormElement): void {
  const field = document.activeElement;
  if (!(field instanceof HTMLInputElement) || !form.contains(field)) return;
  field.blur();
  field.focus();
}
