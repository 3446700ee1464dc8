import { notifications } from '@mantine/notifications';
import type { EditorView } from '@tiptap/pm/view';
import { useState } from 'react';
import { useUploadFile } from '../data/files/file-uploads.ts';
import { uploadRefusalOf } from '../data/files/upload-refusal.ts';
import { logClientError } from '../errors/log/log-client-error.ts';
import { useUnsavedWork } from '../forms/unsaved-work.tsx';
import { useTranslation } from '../language/use-translation.ts';
import { noteComingPicture } from './coming-pictures.ts';
import { endPlace, fillPlace, keepPlace } from './picture-places.ts';

/**
 * Stores pictures and puts them into the text: at the given point, or at the selection, whose text the first one
 * replaces. Until they are there, their places are kept.
 */
export function usePictureUpload(projectId: string | undefined) {
  const { t } = useTranslation();
  const { mutateAsync } = useUploadFile();
  const [coming, setComing] = useState(0);
  useUnsavedWork(coming > 0);

  async function add(view: EditorView, file: File, place: string): Promise<boolean> {
    setComing((count) => count + 1);
    try {
      const { url } = (await mutateAsync({ file, projectId })).data;
      await untilComposed(view);
      if (!view.isDestroyed && view.editable) {
        fillPlace(view, place, url);
        return true;
      }
    } catch (error) {
      // The user was told by the upload itself.
      logClientError('client.rich_text.image_upload.failed', error);
    } finally {
      setComing((count) => count - 1);
    }
    if (!view.isDestroyed) endPlace(view, place);
    return false;
  }

  return (view: EditorView, files: Iterable<File>, point?: number): void => {
    let next = point;
    for (const file of files) {
      const refusal = uploadRefusalOf(file);
      if (refusal) {
        const message = `${file.name}: ${t(refusal)}`;
        notifications.show({ color: 'red', title: t('richText.pictureRefused'), message, autoClose: false });
      } else {
        const { id, to } = keepPlace(view, t('richText.pictureComing'), next);
        next = to;
        void noteComingPicture(view.dom, add(view, file, id));
      }
    }
  };
}

/** A syllable that is being composed would break off if its line changed. */
async function untilComposed(view: EditorView): Promise<void> {
  while (!view.isDestroyed && view.composing) {
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}
