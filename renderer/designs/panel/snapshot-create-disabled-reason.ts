import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';

type Situation = {
  permission: { isError: boolean; isLoading: boolean };
  canWrite: boolean;
  hasLayoutFailed: boolean;
  hasGraphFailed: boolean;
  isGraphComplete: boolean;
  tagCount: number;
  designCount: number;
  isSaving: boolean;
};

/** Why no snapshot can be made now; what has to be solved first comes first. */
export function snapshotCreateDisabledReason(now: Situation): MessageKey | undefined {
  if (now.permission.isError) return 'snapshots.create.disabled.permissionError';
  if (now.permission.isLoading) return 'snapshots.create.disabled.permissionChecking';
  if (!now.canWrite) return 'snapshots.create.disabled.permission';
  if (now.hasLayoutFailed) return 'snapshots.create.disabled.layoutError';
  if (now.hasGraphFailed) return 'snapshots.create.disabled.loadError';
  if (!now.isGraphComplete) return 'snapshots.create.disabled.loading';
  if (now.tagCount === 0) return 'snapshots.create.disabled.tagsRequired';
  if (now.designCount === 0) return 'snapshots.create.disabled.empty';
  if (now.isSaving) return 'snapshots.create.disabled.saving';
  return undefined;
}
