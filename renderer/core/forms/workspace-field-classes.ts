/** Element classes of one field of a workspace form, as the widget kit's `classNames` take them. */
export function workspaceFieldClasses(name: string) {
  const root = `vostrel-desktop-workspace__${name}`;
  return {
    root,
    wrapper: `${root}-wrapper`,
    input: `${root}-input`,
    label: `${root}-label`,
    error: `${root}-error`,
    description: `${root}-description`,
  };
}
