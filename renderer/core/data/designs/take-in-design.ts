import type { QueryClient } from '@tanstack/react-query';
import { changeRecord, editView, editViews } from '../cached-views.ts';
import { designGraphSnapshotKeys, designKeys, mappingSnapshotKeys } from './design-keys.ts';
import type { Design, DesignDetail } from './design-records.ts';

/** Puts what the service has stored of a design into every cached view. */
export function takeInDesign(
  client: QueryClient,
  projectId: string,
  id: string,
  stored: Partial<Design>,
): void {
  for (const prefix of [mappingSnapshotKeys.project(projectId), designGraphSnapshotKeys.project(projectId)])
    editViews<{ designs: Design[] }>(client, prefix, (snapshot) => ({
      ...snapshot,
      designs: changeRecord(snapshot.designs, id, (design) => ({ ...design, ...stored })),
    }));
  editView<DesignDetail>(client, designKeys.detail(id, projectId), (design) => ({ ...design, ...stored }));
}
