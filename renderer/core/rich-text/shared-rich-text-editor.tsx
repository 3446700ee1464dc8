/*
 * Puts the editor from useRichTextEditor into its frame: label, toolbar and text. The content
 * starts from value and flows out through onChange, while this component itself holds only whether
 * the focus is inside. That state, the label and readOnly together decide whether the toolbar is
 * drawn.
 */
import { RichTextEditor } from '@mantine/tiptap';
import '@mantine/tiptap/styles.layer.css';
import { useEditorState } from '@tiptap/react';
import { type FocusEvent, useState } from 'react';
import { useTranslation } from '../language/use-translation.ts';
import { writtenLanguage } from '../language/written-language.ts';
import './rich-text.css';
import { RichTextToolbar } from './rich-text-toolbar.tsx';
import { type EntryPoint, useRichTextEditor } from './use-rich-text-editor.ts';
import { useRichTextLabels } from './use-rich-text-labels.ts';

type Props = {
  /** The content to begin with; the editor keeps its own from then on. */
  value: string;
  onChange: (html: string) => void;
  placeholder?: string;
  /** The project that added pictures belong to. */
  projectId?: string;
  stickyToolbar?: boolean;
  readOnly?: boolean;
  ariaLabel?: string;
  /** Stands above the text; the toolbar then shows beside it, and only while the text is edited. */
  label?: string;
  /** Gives the text the focus as soon as it shows. */
  enterAt?: EntryPoint;
};

export function SharedRichTextEditor({
  value,
  onChange,
  placeholder,
  projectId,
  stickyToolbar = true,
  readOnly = false,
  label,
  ariaLabel = label,
  enterAt,
}: Props) {
  const { t } = useTranslation();
  const labels = useRichTextLabels();
  // The hint also names the text for screen readers when neither ariaLabel nor label is given. The
  // visible label is hidden from them, as ariaLabel already falls back to it.
  const hint = placeholder ?? t('editor.descriptionPlaceholder');
  const [hasFocus, setHasFocus] = useState(false);
  const editor = useRichTextEditor({
    value,
    onChange,
    projectId,
    readOnly,
    attributes: {
      role: 'textbox',
      'aria-multiline': 'true',
      'aria-label': ariaLabel ?? hint,
      'data-placeholder': hint,
    },
    enterAt,
  });
  // Selects just two values, so that typing renders this component again only when the text
  // becomes empty or filled, or its language changes.
  const { isEmpty, lang } = useEditorState({
    editor,
    selector: ({ editor: current }) => ({
      isEmpty: current.isEmpty,
      lang: writtenLanguage(current.state.doc.textContent),
    }),
  });
  // Blur events bubble up in React, so this also runs when the focus moves from the text to a
  // toolbar button; that target lies inside and the toolbar stays. When the focus goes to nothing,
  // relatedTarget is null, contains returns false and the editor counts as left. With a label, the
  // link form has to be contained for the same reason: in a portal it would lie outside this
  // element, and focusing it would remove the toolbar it belongs to.
  const leave = ({ currentTarget, relatedTarget }: FocusEvent) => {
    if (!currentTarget.contains(relatedTarget)) setHasFocus(false);
  };

  return (
    <RichTextEditor
      editor={editor}
      labels={labels}
      className="vostrel-shared-rich-text"
      variant={label ? 'subtle' : 'default'}
      data-labelled={label ? true : undefined}
      data-empty={isEmpty || undefined}
      withCodeHighlightStyles={false}
      onFocus={() => setHasFocus(true)}
      onBlur={leave}
    >
      {label && (
        <span className="vostrel-shared-rich-text__label" aria-hidden>
          {label}
        </span>
      )}
      {!readOnly && (hasFocus || !label) && (
        <RichTextToolbar isSticky={stickyToolbar} isContained={Boolean(label)} />
      )}
      <RichTextEditor.Content className="vostrel-shared-rich-text__content" lang={lang} />
    </RichTextEditor>
  );
}
