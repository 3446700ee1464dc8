import { useRightRefusal } from '../../core/controls/use-right-refusal.ts';
import type { MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

/**
 * Why a milestone's plans can't be added or edited now, and why they can't be deleted; nothing when they can. A form
 * that is open ends by `canEdit` alone, and not because the network is away.
 */
export function usePlanRefusals(projectId: string, milestoneStatus: MilestoneStatus | null) {
  const { t } = useTranslation();
  const deleteRefusal = useRightRefusal(projectId, 'canWrite', {
    failed: 'testPlans.permissionCheckFailed',
    checking: 'testPlans.permissionChecking',
    missing: 'testPlans.permissionRequired',
  });
  const { canWrite } = useProjectPermission(projectId);
  const canEdit = canWrite && milestoneStatus !== null && milestoneStatus !== 'DONE';
  const edit = () => {
    if (!milestoneStatus) return t('testPlans.milestoneStatusChecking');
    return milestoneStatus === 'DONE' ? t('testPlans.milestoneCompleted') : deleteRefusal;
  };
  return { canEdit, editRefusal: edit(), deleteRefusal };
}
