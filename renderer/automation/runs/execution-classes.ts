/** Element classes of one field of the run panel, as the widget kit's `classNames` take them. */
export function executionFieldClasses(name: string) {
  const root = `vostrel-desktop-exec__${name}`;
  return {
    root,
    wrapper: `${root}-wrapper`,
    input: `${root}-input`,
    label: `${root}-label`,
    error: `${root}-error`,
    dropdown: `${root}-dropdown`,
    option: `${root}-option`,
  };
}
