import { createScopedKeydownHandler, Tooltip, UnstyledButton } from '@mantine/core';
import { memo } from 'react';
import { FallbackImage } from '../../core/controls/images/fallback-image.tsx';
import { fileReferenceUrl, thumbnailUrl } from '../../core/data/files/file-references.ts';
import type { Project } from '../../core/data/projects/project-records.ts';

type Props = {
  project: Project;
  /** Counted from 1; the first nine have a shortcut. */
  position: number;
  /** One project is reached with Tab, the others from there with the arrow keys. */
  isTabStop: boolean;
  isCurrent: boolean;
  disabled: boolean;
  /** Stays the same, or whatever happens in the window would draw all projects again. */
  onChoose: (projectId: string) => void;
};

/** Arrow keys move the focus along the rail; Enter chooses. */
const moveFocus = createScopedKeydownHandler({
  parentSelector: '.vostrel-desktop-project-navigation__items',
  siblingSelector: '.vostrel-desktop-project-navigation__project',
  activateOnFocus: false,
  loop: true,
  orientation: 'vertical',
});

export const ProjectButton = memo(function ProjectButton(props: Props) {
  const { project, position, isTabStop, isCurrent, disabled, onChoose } = props;
  const { id, title, logoKey } = project;
  const hasShortcut = position <= 9;
  const label = hasShortcut ? `${title} (⌘ / Ctrl + ${position})` : title;
  return (
    <Tooltip className="vostrel-desktop-project-navigation__tooltip" label={label} position="right">
      <UnstyledButton
        className="vostrel-desktop-project-navigation__project"
        aria-label={label}
        aria-keyshortcuts={hasShortcut ? `Meta+${position} Control+${position}` : undefined}
        aria-current={isCurrent ? 'page' : undefined}
        data-has-logo={logoKey ? true : undefined}
        disabled={disabled}
        tabIndex={isTabStop ? 0 : -1}
        onKeyDown={moveFocus}
        onClick={() => onChoose(id)}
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
});
