export const generationPart = (name: string) => `vostrel-testcase-ai-generation__${name}`;

/** The parts of the form's fields, as the widget kit's `classNames` take them. */
export const generationFieldClasses = {
  wrapper: generationPart('field-wrapper'),
  input: generationPart('field-input'),
  label: generationPart('field-label'),
  description: generationPart('field-description'),
  error: generationPart('field-error'),
};

export const generationSelectClasses = {
  ...generationFieldClasses,
  dropdown: generationPart('select-dropdown'),
  option: generationPart('select-option'),
};
