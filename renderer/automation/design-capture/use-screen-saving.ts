/*
 * Turns a captured frame into a stored design in a fixed order: a snapshot by session id and
 * `frame.seq`, optimization of the picture, its upload, then creation of the design. `save` guards
 * the whole sequence and runs `saveScreen`, which asks `storePicture` for the file first. Two refs
 * carry state between calls without a render, while `failure`, `isSaving` and `saved` are there
 * for the view to show.
 */
import { useRef, useState } from 'react';
import type {
  DesignCaptureFramePreview,
  DesignCaptureSession,
} from '../../../shared/contracts/devices/design-capture.ts';
import { designCaptureBridge, pngBase64ToFile } from '../../core/data/computer/design-capture-bridge.ts';
import { useCreateDesign } from '../../core/data/designs/designs.ts';
import { optimizeDesignImage } from '../../core/data/designs/optimize-design-image.ts';
import type { StoredFile } from '../../core/data/files/file-references.ts';
import { useUploadFile } from '../../core/data/files/file-uploads.ts';
import { useRepeatableCreate } from '../../core/data/repeatable-create.ts';

export type SavedScreen = { id: string; title: string; preview: string };
type Shown = { session: DesignCaptureSession; frame: DesignCaptureFramePreview };

/** Keeps pictures of a device's screen as designs of a project. */
export function useScreenSaving(projectId: string) {
  const { mutateAsync: upload } = useUploadFile();
  const { mutateAsync: createDesign } = useCreateDesign();
  const creation = useRepeatableCreate();
  /** An uploaded picture that no design uses yet: a repeated save must send the same one. */
  const unused = useRef<{ frame: DesignCaptureFramePreview; file: StoredFile }>(undefined);
  const isBusy = useRef(false);
  const [isSaving, setIsSaving] = useState(false);
  const [failure, setFailure] = useState<'designCapture.frameStale' | 'designCapture.saveFailed'>();
  const [saved, setSaved] = useState<SavedScreen[]>([]);

  /** Answers undefined when the picture could not be stored; the user has been told then. */
  async function storePicture({ session, frame }: Shown): Promise<StoredFile | undefined> {
    // Frames are compared by identity, so a retry with the same frame object skips the snapshot
    // and the upload, while another object goes through both again.
    if (unused.current?.frame === frame) return unused.current.file;
    const picture = await designCaptureBridge.snapshot(session.sessionId, frame.seq);
    if (!picture.success) {
      setFailure(picture.code === 'STALE_FRAME' ? 'designCapture.frameStale' : 'designCapture.saveFailed');
      return undefined;
    }
    const { file } = await optimizeDesignImage(
      pngBase64ToFile(picture.pngBase64, `app-screen-${frame.seq}.png`),
    );
    // A rejected upload becomes undefined here, so it ends `saveScreen` with false instead of
    // reaching the catch in `save`.
    const reply = await upload({ file, projectId, purpose: 'design' }).catch(() => undefined);
    if (reply) unused.current = { frame, file: reply.data };
    return reply?.data;
  }

  async function saveScreen(shown: Shown, title: string, tagIds: string[]): Promise<boolean> {
    const file = await storePicture(shown);
    if (!file) return false;
    const { url: imageUrl, key: imageKey } = file;
    const content = { projectId, title, description: '-', tagIds, imageUrl, imageKey };
    const design = await creation.send(content, createDesign).catch(() => undefined);
    if (!design) return false;
    // Cleared only once the design exists. After a failed creation the picture stays for the next
    // attempt.
    unused.current = undefined;
    setSaved((screens) => [{ id: design.id, title, preview: shown.frame.dataUrl }, ...screens]);
    return true;
  }

  return {
    isSaving,
    failure,
    saved,
    forgetFailure: () => setFailure(undefined),
    /** Answers whether there is a new design. */
    save: async (shown: Shown, title: string, tagIds: string[]): Promise<boolean> => {
      // The ref changes at once, whereas `isSaving` changes with the next render, so a second call
      // made in between is turned away here.
      if (isBusy.current) return false;
      isBusy.current = true;
      setIsSaving(true);
      setFailure(undefined);
      try {
        return await saveScreen(shown, title, tagIds);
      } catch {
        setFailure('designCapture.saveFailed');
        return false;
      } finally {
        isBusy.current = false;
        setIsSaving(false);
      }
    },
  };
}
