import { type FocusEvent, useEffect, useId, useRef, useState } from 'react';
import './rich-text.css';
import { RichTextView } from './rich-text-view.tsx';
import type { EntryPoint } from './use-rich-text-editor.ts';

type Props = {
  label: string;
  content: string;
  onChange: (html: string) => void;
  placeholder?: string;
  readOnly?: boolean;
  isEditorLoaded: boolean;
  /** Asks for the editor. */
  onEnter: (point: EntryPoint) => void;
  /** Hands over the content with what was typed here. */
  onLeave: (content: string) => void;
};

/**
 * Shows rich text before its editor is needed. Until that is loaded, plain lines can be typed at the end of the text.
 */
export function PlainRichText(props: Props) {
  const { label, content, placeholder, readOnly, isEditorLoaded, onChange, onEnter, onLeave } = props;
  const id = useId();
  const input = useRef<HTMLTextAreaElement>(null);
  const pressedAt = useRef<EntryPoint>(undefined);
  const [text, setText] = useState('');
  const isTyping = useRef(false);

  useEffect(() => {
    const isWaiting = input.current === document.activeElement && !isTyping.current;
    if (isEditorLoaded && isWaiting) onEnter('end');
  }, [isEditorLoaded, onEnter]);

  const leave = (event: FocusEvent<HTMLTextAreaElement>) => {
    isTyping.current = false;
    if (!event.target.value) return;
    onLeave(content + toParagraphs(event.target.value));
    setText('');
  };
  return (
    <div className="vostrel-shared-rich-text" data-labelled>
      <label className="vostrel-shared-rich-text__label" htmlFor={id}>
        {label}
      </label>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: only files that are dropped need the editor here. */}
      <div
        className="vostrel-shared-rich-text__content vostrel-shared-rich-text__plain"
        data-typing={text !== '' || undefined}
        onDragEnter={() => isEditorLoaded && !readOnly && onEnter('end')}
      >
        {content && <RichTextView html={content} />}
        <textarea
          ref={input}
          id={id}
          value={text}
          placeholder={content ? undefined : placeholder}
          readOnly={readOnly}
          onPointerDown={({ clientX, clientY }) => {
            pressedAt.current = { left: clientX, top: clientY };
          }}
          onFocus={() => {
            if (isEditorLoaded && !readOnly) onEnter(pressedAt.current ?? 'end');
          }}
          // If the editor took over now, the syllable that is being composed would be lost.
          onCompositionStart={() => {
            isTyping.current = true;
          }}
          onChange={({ currentTarget }) => {
            isTyping.current = true;
            setText(currentTarget.value);
            onChange(content + toParagraphs(currentTarget.value));
          }}
          onBlur={leave}
        />
      </div>
    </div>
  );
}

function toParagraphs(text: string): string {
  if (!text) return '';
  const paragraph = document.createElement('p');
  return text
    .split('\n')
    .map((line) => {
      paragraph.textContent = line;
      return paragraph.outerHTML;
    })
    .join('');
}
