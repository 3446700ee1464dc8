/** Element classes of one field, as the widget kit's `classNames` take them. */
export function fieldClasses(root: string) {
  return {
    root,
    wrapper: `${root}-wrapper`,
    input: `${root}-input`,
    label: `${root}-label`,
    error: `${root}-error`,
    description: `${root}-description`,
  };
}

/** The same for a field that opens a list. */
export const selectClasses = (root: string) => ({
  ...fieldClasses(root),
  dropdown: `${root}-dropdown`,
  option: `${root}-option`,
});
