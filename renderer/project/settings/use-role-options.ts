import type { ProjectRole } from '../../../shared/contracts/project-rights.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

const roles = [
  { value: 'OWNER', label: 'settings.role.owner' },
  { value: 'ADMIN', label: 'settings.role.admin' },
  { value: 'EDITOR', label: 'settings.role.editor' },
  { value: 'VIEWER', label: 'settings.role.viewer' },
] as const satisfies { value: ProjectRole; label: string }[];

/** Every role as a choice of a select. */
export function useRoleOptions() {
  const { t } = useTranslation();
  return roles.map(({ value, label }) => ({ value, label: t(label) }));
}
