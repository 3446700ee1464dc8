/**
 * Letters can be written whole or taken apart, as a Mac does with Korean names of files. Both look alike, but neither
 * finds the other. What the service has sent is only compared in this form, never changed.
 */
export const inOneForm = (text: string): string => text.normalize('NFC');

/** For the field of a title; one that nobody changes stays as it is stored. */
export const typedTitle = { setValueAs: inOneForm };
