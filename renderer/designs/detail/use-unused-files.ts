import { useCallback, useEffect, useRef } from 'react';
import { fetchDesign } from '../../core/data/designs/designs.ts';
import { deleteFile } from '../../core/data/files/file-uploads.ts';

/**
 * Deletes the files that an image editor leaves behind once it has closed, in whatever way. The stored design decides
 * which: after a lost reply it may name a file although its save seemed to fail.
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
