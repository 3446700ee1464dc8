/** Where the widget kit puts the focus in the dialog around a control when that dialog comes forward. */
export function startOfDialog(control: Element | null): Element | null | undefined {
  const dialog = control?.closest('[role="dialog"]');
  return dialog?.querySelector('[data-autofocus]') ?? dialog?.querySelector('button');
}
