import type { ReactNode, RefObject } from 'react';
import { isComposing } from './use-title-form.ts';

type Props = {
  input: RefObject<HTMLInputElement | null>;
  onSubmit: () => unknown;
  onCancel: () => void;
  children: ReactNode;
};

/** Keeps the keys and clicks of a title's field from the row around it: Enter submits once, Escape gives up. */
export function TitleForm({ input, onSubmit, onCancel, children }: Props) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the controls are those that it holds.
    <div
      className="vostrel-testcase-tree__form"
      onClick={(event) => event.stopPropagation()}
      onKeyDown={(event) => {
        event.stopPropagation();
        const isEnter = event.key === 'Enter' && event.target === input.current;
        if (isComposing(event) || !(isEnter || event.key === 'Escape')) return;
        event.preventDefault();
        if (!isEnter) onCancel();
        else if (!event.repeat) void onSubmit();
      }}
    >
      {children}
    </div>
  );
}
