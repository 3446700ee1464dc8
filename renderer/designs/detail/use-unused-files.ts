import { useCallback, useEffect, useRef } from 'react';
import { fetchDesign } from '../../core/data/designs/design-requests.ts';
import { deleteFile } from '../../core/data/files/file-uploads.ts';

/**
 * Deletes the uploaded files that the design doesn't use, once its image editor has closed. The design is read again
 * for that, as a save whose reply was lost may have stored one of them.
 */
export function useUnusedFiles(projectId: string, designId: string) {
  const keys = useRef(new Set<string>());
  const isOpen = useRef(false);
  const lastSave = useRef<Promise<unknown>>(undefined);

  const clear = useCallback(async () => {
    await lastSave.current?.catch(() => {});
    const candidates = [...keys.current];
    keys.current.clear();
    if (candidates.length === 0) return;
    const { data: stored } = await fetchDesign(designId, projectId);
    if (!stored) return;
    await Promise.allSettled(candidates.filter((key) => key !== stored.imageKey).map(deleteFile));
  }, [projectId, designId]);

  // A file that stays behind harms nobody; one deleted wrongly would.
  const clearQuietly = useCallback(() => void clear().catch(() => {}), [clear]);

  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
      clearQuietly();
    };
  }, [clearQuietly]);

  return {
    add: (key: string) => {
      keys.current.add(key);
      if (!isOpen.current) clearQuietly();
    },
    waitFor: (save: Promise<unknown>) => {
      lastSave.current = save;
    },
  };
}
