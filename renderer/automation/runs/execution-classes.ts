/*
 * Prefixes a field's name for selectClasses: 'attempt' becomes 'vostrel-desktop-exec__attempt'.
 */
import { selectClasses } from '../../core/forms/field-classes.ts';

export const executionFieldClasses = (name: string) => selectClasses(`vostrel-desktop-exec__${name}`);
