import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { DesignCanvasProps } from './design-canvas-props.ts';

type Props = {
  design: Design;
  tabIndex: number;
  onChange: DesignCanvasProps['onDesignTitleChange'];
};

/** A title that is written in place. */
export function DesignNodeTitle({ design, tabIndex, onChange }: Props) {
  const { t } = useTranslation();
  const [isEditing, setIsEditing] = useState(false);
  const [pending, setPending] = useState<{ title: string }>();
  const button = useRef<HTMLButtonElement>(null);
  const returnsFocus = useRef(false);
  const title = pending?.title ?? design.title;

  useEffect(() => {
    if (isEditing || !returnsFocus.current) return;
    returnsFocus.current = false;
    button.current?.focus();
  }, [isEditing]);

  const commit = async (text: string) => {
    setIsEditing(false);
    const next = { title: text.trim() };
    if (!next.title || next.title === title) return;
    setPending(next);
    try {
      await onChange?.(design, next.title);
    } catch {
      // The host says what went wrong.
    }
    // A later title that is still on its way stays.
    setPending((current) => (current === next ? undefined : current));
  };
  const pressKey = (event: KeyboardEvent<HTMLInputElement>) => {
    event.stopPropagation();
    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    event.preventDefault();
    returnsFocus.current = true;
    if (event.key === 'Escape') event.currentTarget.value = title;
    event.currentTarget.blur();
  };

  if (isEditing) {
    return (
      <input
        className="vostrel-design-node__title nodrag nopan"
        defaultValue={title}
        maxLength={500}
        aria-label={t('designs.titlePlaceholder')}
        // biome-ignore lint/a11y/noAutofocus: it was just asked for.
        autoFocus
        onFocus={(event) => event.currentTarget.select()}
        onClick={(event) => event.stopPropagation()}
        onBlur={(event) => commit(event.currentTarget.value)}
        onKeyDown={pressKey}
      />
    );
  }
  return (
    <button
      ref={button}
      type="button"
      className="vostrel-design-node__title"
      tabIndex={tabIndex}
      title={title}
      onClick={(event) => {
        event.stopPropagation();
        setIsEditing(true);
      }}
    >
      {title}
    </button>
  );
}
