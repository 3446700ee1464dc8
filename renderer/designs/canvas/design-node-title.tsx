import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { Design } from '../../core/data/designs/design-records.ts';
import { inOneForm } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import {
  dropHalfTyped,
  findHalfTyped,
  type HalfTyped,
  keepHalfTyped,
} from '../../core/session/half-typed.ts';
import type { DesignCanvasProps } from './design-canvas-props.ts';
import { designTitlesRoom } from './half-typed-titles.ts';

type Props = {
  design: Design;
  tabIndex: number;
  readOnly: boolean;
  onChange: DesignCanvasProps['onDesignTitleChange'];
};

/** A title that is written in place. */
export function DesignNodeTitle({ design, tabIndex, readOnly, onChange }: Props) {
  const { t } = useTranslation();
  const room = designTitlesRoom(design.projectId);
  // A design that leaves the view takes its field along, and brings it back with what was typed.
  const [edit, setEdit] = useState<HalfTyped<Design> | undefined>(() => findHalfTyped(room, design.id));
  const input = useRef<HTMLInputElement>(null);
  const [pending, setPending] = useState<{ title: string }>();
  const button = useRef<HTMLButtonElement>(null);
  const returnsFocus = useRef(false);
  /** Until the focus goes on, the bar of a title just written stays as small as its neighbours. */
  const [isWritten, setIsWritten] = useState(false);
  const title = pending?.title ?? design.title;

  useEffect(() => {
    if (edit) {
      // One that is back takes the focus from nothing else.
      if (edit.text === edit.seen.title || document.activeElement === document.body) input.current?.focus();
    } else if (returnsFocus.current) {
      returnsFocus.current = false;
      setIsWritten(true);
      button.current?.focus();
    }
  }, [edit]);

  const close = () => {
    dropHalfTyped(room, design.id);
    setEdit(undefined);
  };
  const commit = async (seen: Design, text: string) => {
    close();
    const next = { title: inOneForm(text.trim()) };
    // Compared with what was opened: a title that somebody else has stored meanwhile isn't this user's to change back.
    if (readOnly || !next.title || next.title === inOneForm(seen.title)) return;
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
    if (event.key === 'Escape') close();
    else event.currentTarget.blur();
  };

  if (edit) {
    return (
      <input
        ref={input}
        className="vostrel-design-node__title nodrag nopan"
        defaultValue={edit.text}
        maxLength={500}
        readOnly={readOnly}
        aria-label={t('designs.titlePlaceholder')}
        onFocus={(event) => event.currentTarget.select()}
        onClick={(event) => event.stopPropagation()}
        onInput={({ currentTarget: { value } }) => {
          if (value === edit.seen.title) dropHalfTyped(room, design.id);
          else keepHalfTyped(room, design.id, { text: value, seen: edit.seen });
        }}
        onBlur={({ currentTarget }) => commit(edit.seen, currentTarget.value)}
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
      aria-label={t('desktopDashboard.editTitle', { title })}
      data-written={isWritten || undefined}
      onBlur={() => setIsWritten(false)}
      onClick={(event) => {
        event.stopPropagation();
        setEdit({ seen: { ...design, title }, text: title });
      }}
    >
      {title}
    </button>
  );
}
