import { useMemo } from 'react';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useLostTitles } from '../../core/data/writes/use-lost-titles.ts';

/** Where the half-typed titles of a project's designs are kept. */
export const designTitlesRoom = (projectId: string) => `design titles ${projectId}`;

/** Saves half-typed titles whose design is gone. */
export function useLostDesignTitles(
  projectId: string,
  designs: readonly Design[] | undefined,
  canWrite: boolean,
): void {
  const fields = useMemo(() => designs && new Set(designs.map(({ id }) => id)), [designs]);
  useLostTitles({ room: designTitlesRoom(projectId), fields, canWrite });
}
