import { fieldClasses } from './field-classes.ts';

export const workspaceFieldClasses = (name: string) => fieldClasses(`vostrel-desktop-workspace__${name}`);
