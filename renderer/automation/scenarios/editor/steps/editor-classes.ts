/**
 * Builds the editor's class names: `form` becomes `vostrel-desktop-scenario-editor__form`.
 */
export const block = 'vostrel-desktop-scenario-editor';

export const element = (name: string) => `${block}__${name}`;
