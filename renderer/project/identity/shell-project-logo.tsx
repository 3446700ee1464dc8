import { Tooltip, UnstyledButton } from '@mantine/core';
import { fileReferenceUrl } from '../../core/data/files/file-references.ts';
import { useDesktopProjects } from '../../core/data/projects/project-navigation.ts';
import { useProject } from '../../core/data/projects/projects.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ProjectPicture } from './project-picture.tsx';

type Props = {
  projectId: string;
  /** The title beside it is being edited. */
  editing: boolean;
  onOpenDashboard: () => void;
};

/** The project's logo in the header, which leads to its dashboard. */
export function ShellProjectLogo({ projectId, editing, onOpenDashboard }: Props) {
  const { t } = useTranslation();
  const { data: project } = useProject(projectId);
  // The list is read again every few seconds, so it knows first of a logo that an exploration has found.
  const { data: projects } = useDesktopProjects(false);
  const logoKey = (projects?.find(({ id }) => id === projectId) ?? project)?.logoKey;
  const title = project?.title ?? '—';
  const label = t('desktopWorkspace.openDashboard', { project: title });
  return (
    <Tooltip label={label} openDelay={300}>
      <UnstyledButton
        className="vostrel-shell-project__logo"
        aria-label={label}
        disabled={!project || editing}
        onClick={onOpenDashboard}
      >
        <ProjectPicture src={logoKey ? fileReferenceUrl(logoKey) : undefined} size={40}>
          {[...title].slice(0, 2).join('')}
        </ProjectPicture>
      </UnstyledButton>
    </Tooltip>
  );
}
