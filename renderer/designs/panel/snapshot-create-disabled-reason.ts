import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';

type Situation = {
  hasGraphFailed: boolean;
  isGraphComplete: boolean;
  tagCount: number;
  designCount: number;
  isSaving: boolean;
};

/** Why somebody who may write can make no snapshot now; what has to be solved first comes first. */
export function snapshotCreateDisabledReason(now: Situation): MessageKey | undefined {
  if (now.hasGraphFailed) return 'snapshots.create.disabled.loadError';
  if (!now.isGraphComplete) return 'snapshots.create.disabled.loading';
  if (now.tagCount === 0) return 'snapshots.create.disabled.tagsRequired';
  if (now.designCount === 0) return 'snapshots.create.disabled.empty';
  if (now.isSaving) return 'snapshots.create.disabled.saving';
  return undefined;
}
