/*
 * Wraps a Tiptap editor as a rich text field that reports its HTML to the caller on changes while
 * it is editable. Dropped and pasted files take another way: they go to the picture upload, which
 * changes the text once the file is stored. The event handlers reach the editor through a ref that
 * is filled on creation.
 */
import { Link, RichTextEditor } from '@mantine/tiptap';
import '@mantine/tiptap/styles.layer.css';
import { type Editor, useEditor, useEditorState } from '@tiptap/react';
import StarterKit from '@tiptap/starter-kit';
import { useEffect, useRef } from 'react';
import { useTranslation } from '../../language/use-translation.ts';
import { PictureNode } from './picture-node.ts';
import './rich-text.css';
import { RichTextToolbar } from './rich-text-toolbar.tsx';
import { usePictureUpload } from './use-picture-upload.ts';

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
};

/**
 * The kit's link is off because Mantine's `Link` takes its place; both would register under the
 * same name.
 */
const extensions = [StarterKit.configure({ link: false }), Link, PictureNode];

export function SharedRichTextEditor({
  value,
  onChange,
  placeholder,
  projectId,
  stickyToolbar = true,
  readOnly = false,
  ariaLabel,
}: Props) {
  const { t } = useTranslation();
  const hint = placeholder ?? t('editor.descriptionPlaceholder');
  const addPicture = usePictureUpload(projectId);
  const created = useRef<Editor>(null);

  // True tells the editor that the event is dealt with; false leaves it to the usual handling, as
  // for pasted text. A null position is a drop outside the text: the event is still taken, but
  // nothing is uploaded. An undefined one, as on paste, lets the selection decide the place.
  const addFiles = (event: Event, files: FileList | undefined, position?: number | null) => {
    const editor = created.current;
    if (!editor?.isEditable || !files?.length) return false;
    event.preventDefault();
    if (position !== null) void addPicture(editor, files, position);
    return true;
  };

  const editor = useEditor({
    extensions,
    content: value,
    editable: !readOnly,
    immediatelyRender: false,
    onCreate: ({ editor: ready }) => {
      created.current = ready;
    },
    onUpdate: ({ editor: changed }) => {
      if (changed.isEditable) onChange(changed.getHTML());
    },
    editorProps: {
      attributes: {
        role: 'textbox',
        'aria-multiline': 'true',
        'aria-label': ariaLabel ?? hint,
        'data-placeholder': hint,
      },
      handleDrop: (view, event, _slice, isOwnContent) => {
        const place = view.posAtCoords({ left: event.clientX, top: event.clientY });
        return !isOwnContent && addFiles(event, event.dataTransfer?.files, place?.pos ?? null);
      },
      handlePaste: (_view, event) => addFiles(event, event.clipboardData?.files),
    },
  });
  const isEmpty = useEditorState({ editor, selector: ({ editor: current }) => current?.isEmpty ?? true });

  useEffect(() => {
    // False suppresses the update event, so a mere change of mode doesn't call `onChange`.
    editor?.setEditable(!readOnly, false);
  }, [editor, readOnly]);

  // With `immediatelyRender` off, the first render has no editor yet.
  if (!editor) return null;
  return (
    <RichTextEditor
      editor={editor}
      className="vostrel-shared-rich-text"
      data-empty={isEmpty || undefined}
      withCodeHighlightStyles={false}
    >
      {!readOnly && <RichTextToolbar isSticky={stickyToolbar} />}
      <RichTextEditor.Content />
    </RichTextEditor>
  );
}
