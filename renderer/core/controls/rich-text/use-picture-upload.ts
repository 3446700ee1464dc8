import type { Editor } from '@tiptap/react';
import { useUploadFile } from '../../data/files/file-uploads.ts';
import { logClientError } from '../../errors/log/log-client-error.ts';

/** Stores the first of the given files, if it is a picture, and puts it into the text. */
export function usePictureUpload(projectId: string | undefined) {
  const { mutateAsync } = useUploadFile();

  async function store(file: File): Promise<string | undefined> {
    try {
      return (await mutateAsync({ file, projectId })).data.url;
    } catch (error) {
      // The user was told by the upload itself.
      logClientError('client.rich_text.image_upload.failed', error);
      return undefined;
    }
  }

  /** Without a position the picture takes the place of what is selected when the upload ends. */
  return async (editor: Editor, files: FileList, position?: number) => {
    const [file] = files;
    if (!file?.type.startsWith('image/')) return;
    const place = position === undefined ? undefined : followPosition(editor, position);
    const src = await store(file);
    place?.release();
    if (!src || editor.isDestroyed || !editor.isEditable) return;
    const picture = { type: 'image', attrs: { src } };
    if (place) editor.commands.insertContentAt(place.current(), picture);
    else editor.commands.insertContent(picture);
  };
}

/** Keeps a place in the text while the user goes on typing before it. */
function followPosition(editor: Editor, position: number) {
  let current = position;
  const follow = ({ transaction }: { transaction: Editor['state']['tr'] }) => {
    current = transaction.mapping.map(current);
  };
  editor.on('transaction', follow);
  return { current: () => current, release: () => editor.off('transaction', follow) };
}
