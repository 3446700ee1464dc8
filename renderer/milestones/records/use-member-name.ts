import { useProjectMembers } from '../../core/data/projects/project-members.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

/** Names the member whom an id stands for; nobody has none. */
export function useMemberName(projectId: string): (userId: unknown) => string {
  const { t } = useTranslation();
  const { data: members = [] } = useProjectMembers(projectId);
  return (userId) => {
    const user = members.find((member) => member.user.id === userId)?.user;
    return user ? user.name || user.email : t('testRunners.noTester');
  };
}
