import type { DesignTagPickerProps } from './design-tag-picker-props.ts';
import { TagField } from './tag-field.tsx';
import { TagPopover } from './tag-popover.tsx';

/** Chooses among a project's tags, and makes new ones on the way. */
export function DesignTagPicker({ presentation = 'input', ...picker }: DesignTagPickerProps) {
  return presentation === 'popover' ? <TagPopover {...picker} /> : <TagField {...picker} />;
}
