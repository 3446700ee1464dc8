/** Element classes of one field of the review, as the widget kit's `classNames` take them. */
export function reviewFieldClasses(name: string) {
  const root = `vostrel-desktop-reflection-review__${name}`;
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
