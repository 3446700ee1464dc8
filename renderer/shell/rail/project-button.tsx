import { createScopedKeydownHandler, Tooltip, UnstyledButton } from '@mantine/core';
import { FallbackImage } from '../../core/controls/images/fallback-image.tsx';
import { fileReferenceUrl, thumbnailUrl } from '../../core/data/files/file-references.ts';
import type { Project } from '../../core/data/projects/project-records.ts';
import { useShell } from '../place/use-shell.ts';

type Props = {
  project: Project;
  /** Counted from 1; the first nine have a shortcut. */
  position: number;
  /** One project is reached with Tab, the others from there with the arrow keys. */
  isTabStop: boolean;
};

/** Arrow keys move the focus along the rail; Enter chooses. */
const moveFocus = createScopedKeydownHandler({
  parentSelector: '.vostrel-desktop-project-navigation__items',
  siblingSelector: '.vostrel-desktop-project-navigation__project',
  activateOnFocus: false,
  loop: true,
  orientation: 'vertical',
});

export function ProjectButton({ project, position, isTabStop }: Props) {
  const { state, isNavigationBlocked, requestChooseProject } = useShell();
  const { id, title, logoKey } = project;
  const hasShortcut = position <= 9;
  const label = hasShortcut ? `${title} (⌘ / Ctrl + ${position})` : title;
  return (
    <Tooltip className="vostrel-desktop-project-navigation__tooltip" label={label} position="right">
      <UnstyledButton
        className="vostrel-desktop-project-navigation__project"
        aria-label={label}
        aria-keyshortcuts={hasShortcut ? `Meta+${position} Control+${position}` : undefined}
        aria-current={id === state.projectId ? 'page' : undefined}
        data-has-logo={logoKey ? true : undefined}
        disabled={isNavigationBlocked}
        tabIndex={isTabStop ? 0 : -1}
        onKeyDown={moveFocus}
        onClick={() => requestChooseProject(id)}
      >
        <FallbackImage
          className="vostrel-desktop-project-navigation__logo"
          src={logoKey ? String(thumbnailUrl(fileReferenceUrl(logoKey))) : undefined}
          width={32}
          height={32}
          fallback={[...title].slice(0, 2).join('')}
        />
      </UnstyledButton>
    </Tooltip>
  );
}
