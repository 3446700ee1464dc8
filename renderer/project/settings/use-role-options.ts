import type { ProjectRole } from '../../../shared/contracts/project-rights.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

const roles = [
  { value: 'OWNER', label: 'settings.role.owner' },
  { value: 'ADMIN', label: 'settings.role.admin' },
  { value: 'EDITOR', label: 'settings.role.editor' },
  { value: 'VIEWER', label: 'settings.role.viewer' },
] as const satisfies { value: ProjectRole; label: string }[];

/** The roles that a member can be given. Only a transfer makes an owner, who keeps that role until then. */
export function useRoleOptions(current?: ProjectRole) {
  const { t } = useTranslation();
  return roles
    .filter(({ value }) => value !== 'OWNER' || current === 'OWNER')
    .map(({ value, label }) => ({ value, label: t(label) }));
}
