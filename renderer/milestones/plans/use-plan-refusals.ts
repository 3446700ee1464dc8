import type { MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

/** Why a milestone's plans can't be added or edited, and why they can't be deleted; nothing when they can. */
export function usePlanRefusals(projectId: string, milestoneStatus: MilestoneStatus | null) {
  const { t } = useTranslation();
  const { isError, isLoading, canWrite } = useProjectPermission(projectId);

  const permission = () => {
    if (isError) return t('testPlans.permissionCheckFailed');
    if (isLoading) return t('testPlans.permissionChecking');
    return canWrite ? undefined : t('testPlans.permissionRequired');
  };
  const edit = () => {
    if (!milestoneStatus) return t('testPlans.milestoneStatusChecking');
    return milestoneStatus === 'DONE' ? t('testPlans.milestoneCompleted') : permission();
  };
  return { editRefusal: edit(), deleteRefusal: permission() };
}
