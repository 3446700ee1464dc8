import type { Ref } from 'react';

/** What stands in a picker's field and isn't chosen yet. */
export type TypedTag = {
  /** Chooses it, as saving would drop it otherwise; answers false when it can't be a tag. */
  choose: () => Promise<boolean>;
  focus: () => void;
};

export type DesignTagPickerProps = {
  /** A field of a form, or a button that opens a list whose choices apply at once. */
  presentation?: 'input' | 'popover';
  projectId: string;
  value: readonly string[];
  onChange: (tagIds: string[]) => void;
  /** Told while a tag is being made by this picker; a form saves nothing meanwhile. */
  onPendingChange?: (isPending: boolean) => void;
  typedTag?: Ref<TypedTag>;
  disabled?: boolean;
  disabledReason?: string;
  error?: string;
  label?: string;
  placeholder?: string;
  description?: string;
};
