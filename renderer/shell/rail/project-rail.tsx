import { ActionIcon, Tooltip } from '@mantine/core';
import { useDidUpdate } from '@mantine/hooks';
import { IconPlus } from '@tabler/icons-react';
import { useEffect, useRef } from 'react';
import { isFocusLost } from '../../core/controls/focus/is-focus-lost.ts';
import { useStableActions } from '../../core/controls/use-stable-actions.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useShell } from '../place/use-shell.ts';
import { ProjectButton } from './project-button.tsx';
import './project-rail.css';
import { RailStatus } from './rail-status.tsx';

/** Every project of the user, one press away. */
export function ProjectRail() {
  const { t } = useTranslation();
  const { list, state, isRegistering, isNavigationBlocked, openRegistration, requestChooseProject } =
    useShell();
  const { projectId } = state;
  const { choose } = useStableActions({ choose: requestChooseProject });
  const items = useRef<HTMLDivElement>(null);
  const createButton = useRef<HTMLButtonElement>(null);

  useEffect(() => {
    if (!list.projects || !projectId) return;
    findCurrent(items.current)?.scrollIntoView({ block: 'nearest' });
  }, [projectId, list.projects]);

  const projectBefore = useRef(projectId);
  useDidUpdate(() => {
    if (isRegistering) projectBefore.current = projectId;
    else if (isFocusLost()) {
      const registered = projectId !== projectBefore.current && findCurrent(items.current);
      (registered || createButton.current)?.focus();
    }
  }, [isRegistering]);

  return (
    <nav className="vostrel-desktop-project-navigation" aria-label={t('desktopWorkspace.selectProject')}>
      <div className="vostrel-desktop-project-navigation__items" ref={items}>
        {list.projects?.map((project, index) => (
          <ProjectButton
            key={project.id}
            project={project}
            position={index + 1}
            isTabStop={list.isListed(projectId) ? project.id === projectId : index === 0}
            isCurrent={project.id === projectId}
            disabled={isNavigationBlocked}
            onChoose={choose}
          />
        ))}
      </div>
      <Tooltip label={t('desktopWorkspace.newProject')} position="right" disabled={isRegistering}>
        <ActionIcon
          ref={createButton}
          className="vostrel-desktop-project-navigation__create"
          variant="default"
          aria-label={t('desktopWorkspace.newProject')}
          disabled={isNavigationBlocked || isRegistering}
          onClick={openRegistration}
        >
          <IconPlus size={20} aria-hidden />
        </ActionIcon>
      </Tooltip>
      <RailStatus />
    </nav>
  );
}

const findCurrent = (items: HTMLElement | null) => items?.querySelector<HTMLElement>('[aria-current="page"]');
