import { type RefObject, useEffect } from 'react';

/** Ctrl+S or ⌘S saves from anywhere, as a form's button may lie behind hundreds of fields. */
export function useSaveKey(form: RefObject<HTMLFormElement | null>): void {
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      const isSave = (event.ctrlKey || event.metaKey) && !event.altKey && event.code === 'KeyS';
      const isDialogOpen = document.querySelector('[role="dialog"][aria-modal="true"]');
      if (!isSave || event.isComposing || isDialogOpen || !form.current?.checkVisibility()) return;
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
