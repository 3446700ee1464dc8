import { notifications } from '@mantine/notifications';
import { DOMSerializer, Fragment, Slice } from '@tiptap/pm/model';
import type { EditorProps, EditorView } from '@tiptap/pm/view';
import { useRef } from 'react';
import { useTranslation } from '../language/use-translation.ts';
import { plainTextOf } from './copied-text.ts';
import { holdsText, readPastedHtml } from './pasted-html.ts';
import { usePictureUpload } from './use-picture-upload.ts';

/** How the editor takes what is pasted or dropped, and what it gives to other programs. */
export function useClipboard(projectId: string | undefined): EditorProps {
  const { t } = useTranslation();
  const addPictures = usePictureUpload(projectId);
  const lostPictures = useRef(0);

  /** Takes the files, unless they only show the text beside them. */
  function take(view: EditorView, data: DataTransfer | null, point?: number): boolean {
    const count = lostPictures.current;
    lostPictures.current = 0;
    if (!view.editable || !data) return false;
    if (data.files.length > 0 && !holdsText(data.getData('text/html'))) {
      addPictures(view, data.files, point);
      return true;
    }
    if (count) {
      const message = t('richText.picturesLost', { count });
      notifications.show({ color: 'orange', message, autoClose: false });
    }
    return false;
  }

  return {
    transformPastedHTML(pasted) {
      const { html, lostPictures: count } = readPastedHtml(pasted);
      lostPictures.current = count;
      return html;
    },
    // The editor's own way drops blank lines.
    clipboardTextParser(text, place, _isPlain, { state: { schema } }) {
      const lines = text.split(/\r\n?|\n/).map((line) => line && schema.text(line, place.marks()));
      return new Slice(Fragment.from(lines.map((line) => schema.node('paragraph', null, line || []))), 1, 1);
    },
    clipboardTextSerializer({ content }, { state: { schema } }) {
      const page = document.implementation.createHTMLDocument();
      return plainTextOf(DOMSerializer.fromSchema(schema).serializeFragment(content, { document: page }));
    },
    handlePaste: (view, event) => take(view, event.clipboardData),
    handleDrop(view, event, _slice, isMoved) {
      const point = view.posAtCoords({ left: event.clientX, top: event.clientY });
      return !isMoved && point !== null && take(view, event.dataTransfer, point.pos);
    },
  };
}
