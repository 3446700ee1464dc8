import { useRightRefusal } from '../core/controls/use-right-refusal.ts';

/** Why the user can't make or change milestones, if so. */
export const useMilestoneRefusal = (projectId: string) =>
  useRightRefusal(projectId, 'canManage', {
    failed: 'milestones.editPermissionCheckFailed',
    checking: 'milestones.editPermissionChecking',
    missing: 'milestones.editPermissionRequired',
  });
