const block = 'vostrel-shared-platform-select';

/** The widget kit's own parts under the names of this control. */
export const inputClasses = {
  wrapper: `${block}__wrapper`,
  input: `${block}__input`,
  label: `${block}__label`,
  description: `${block}__description`,
  error: `${block}__error`,
  section: `${block}__section`,
};

export const listClasses = {
  dropdown: `${block}__dropdown`,
  options: `${block}__options`,
  option: `${block}__option`,
};

export const rootClass = (className?: string) => (className ? `${block} ${className}` : block);
