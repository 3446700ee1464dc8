import { DOMParser } from '@tiptap/pm/model';
import { Selection } from '@tiptap/pm/state';
import { type Editor, getSchema, type JSONContent, useEditor } from '@tiptap/react';
import StarterKit from '@tiptap/starter-kit';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { EndLine, writtenHtml } from './end-line.ts';
import { OwnLink } from './own-link.ts';
import { PictureNode } from './picture-node.ts';
import { PicturePlaces } from './picture-places.ts';
import { sanitizeRichText } from './sanitize-rich-text.ts';
import { changesList } from './tab-key.ts';
import { useClipboard } from './use-clipboard.ts';

/** Where the caret goes in a text that is entered: to a point of the window, or behind what is written. */
export type EntryPoint = { left: number; top: number } | 'end';

type Options = {
  value: string;
  onChange: (html: string) => void;
  projectId?: string;
  readOnly: boolean;
  attributes: Record<string, string>;
  enterAt?: EntryPoint;
};

const extensions = [
  StarterKit.configure({ link: false, trailingNode: false }),
  OwnLink,
  PictureNode,
  PicturePlaces,
  EndLine,
];
const parser = DOMParser.fromSchema(getSchema(extensions));

/** Keeps all spaces and lines, where the editor's own way of reading HTML drops some. */
function readContent(html: string): JSONContent {
  const text = sanitizeRichText(html, 'edit');
  // The editor has pictures between paragraphs. One at the start of a paragraph would leave an empty line before it.
  for (const picture of text.querySelectorAll('p > img')) {
    const paragraph = picture.parentElement;
    if (!picture.previousSibling) paragraph?.before(picture);
    if (!paragraph?.firstChild) paragraph?.remove();
  }
  return parser.parse(text, { preserveWhitespace: 'full' }).toJSON();
}

export function useRichTextEditor(options: Options): Editor {
  const { value, onChange, projectId, readOnly, attributes, enterAt } = options;
  const clipboard = useClipboard(projectId);
  const [content] = useState(() => readContent(value));

  const editor: Editor = useEditor({
    extensions,
    content,
    editable: !readOnly,
    onUpdate: ({ editor: changed }) => {
      if (!changed.isEditable) return;
      const html = writtenHtml(changed);
      onChange(html === first.current ? value : html);
    },
    editorProps: {
      ...clipboard,
      attributes,
      handleDOMEvents: {
        // The editor ignores these keys: Tab leads to the next field, and Escape closes what is around the text.
        keydown: ({ state }, { key }) => key === 'Escape' || (key === 'Tab' && !changesList(state.selection)),
      },
    },
  });

  // The editor may write a stored text in other markup. The text has changed only when the editor's own markup has.
  const first = useRef<string>(null);
  first.current ??= writtenHtml(editor);

  useEffect(() => {
    editor.setEditable(!readOnly, false);
  }, [editor, readOnly]);

  const entry = useRef(enterAt);
  useLayoutEffect(() => {
    if (entry.current) enter(editor, entry.current);
    entry.current = undefined;
  }, [editor]);
  return editor;
}

/** Focuses at once. The editor's own command waits for the next frame, and a key pressed until then would be lost. */
function enter(editor: Editor, point: EntryPoint): void {
  const { view, state } = editor;
  const place = point === 'end' ? undefined : view.posAtCoords(point)?.pos;
  const selection =
    place === undefined ? Selection.atEnd(state.doc) : Selection.near(state.doc.resolve(place));
  view.dispatch(state.tr.setSelection(selection));
  view.focus();
}
