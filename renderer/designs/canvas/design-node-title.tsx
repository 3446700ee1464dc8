import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useKeptWork } from '../../core/session/kept-work.ts';
import type { DesignCanvasProps } from './design-canvas-props.ts';

type Props = {
  design: Design;
  tabIndex: number;
  readOnly: boolean;
  onChange: DesignCanvasProps['onDesignTitleChange'];
};

/** The design as it was when its title was opened, and what is typed there. */
type Edit = { seen: Design; text: string };

/** A title that is written in place. */
export function DesignNodeTitle({ design, tabIndex, readOnly, onChange }: Props) {
  const { t } = useTranslation();
  const kept: Edit | undefined = useKeptWork(`design title ${design.id}`, (): Edit | undefined =>
    isTyped ? (edit ?? undefined) : undefined,
  );
  const [edit, setEdit] = useState<Edit | null>(kept ?? null);
  const [pending, setPending] = useState<{ title: string }>();
  const button = useRef<HTMLButtonElement>(null);
  const returnsFocus = useRef(false);
  const title = pending?.title ?? design.title;
  const isTyped: boolean = edit !== null && edit.text !== edit.seen.title;
  useUnsavedWork(isTyped);

  useEffect(() => {
    if (edit || !returnsFocus.current) return;
    returnsFocus.current = false;
    button.current?.focus();
  }, [edit]);

  const commit = async ({ seen, text }: Edit) => {
    setEdit(null);
    const next = { title: text.trim() };
    // Compared with what was opened: a title that somebody else has stored meanwhile isn't this user's to change back.
    if (readOnly || !next.title || next.title === seen.title) return;
    setPending(next);
    try {
      await onChange?.(seen, next.title);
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
    if (event.key === 'Escape') setEdit(null);
    else event.currentTarget.blur();
  };

  if (edit) {
    return (
      <input
        className="vostrel-design-node__title nodrag nopan"
        value={edit.text}
        maxLength={500}
        readOnly={readOnly}
        aria-label={t('designs.titlePlaceholder')}
        // biome-ignore lint/a11y/noAutofocus: it was just asked for.
        autoFocus
        onFocus={(event) => event.currentTarget.select()}
        onClick={(event) => event.stopPropagation()}
        onChange={({ currentTarget }) => setEdit({ ...edit, text: currentTarget.value })}
        onBlur={() => commit(edit)}
        onKeyDown={pressKey}
      />
    );
  }
  if (readOnly)
    return (
      <span className="vostrel-design-node__title" title={title} aria-hidden>
        {title}
      </span>
    );
  return (
    <button
      ref={button}
      type="button"
      className="vostrel-design-node__title"
      tabIndex={tabIndex}
      title={title}
      onClick={(event) => {
        event.stopPropagation();
        setEdit({ seen: { ...design, title }, text: title });
      }}
    >
      {title}
    </button>
  );
}
