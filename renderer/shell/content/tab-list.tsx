/*
 * Draws the side menu: a button for each project tab, a sign while the current project is being
 * read, and the button for the application's settings. Clicks aren't handled here, as the buttons
 * are Mantine tabs whose value goes to `onChange` of the enclosing `Tabs`. `TabList` works out
 * once what is disabled and collapsed and passes it to the buttons.
 */
import { Loader, Tabs, Tooltip } from '@mantine/core';
import {
  type Icon,
  IconCamera,
  IconFlag,
  IconHome,
  IconLayoutBoard,
  IconListCheck,
  IconSettings,
} from '@tabler/icons-react';
import { useIsFetching } from '@tanstack/react-query';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { projectKeys } from '../../core/data/projects/project-keys.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { WorkspaceTab } from '../place/desktop-route.ts';
import { useShell } from '../place/use-shell.ts';
import { useMenuCollapsed } from '../use-menu-collapsed.ts';

const block = 'vostrel-desktop-workspace';

/**
 * The order here is the order on screen. The project's own settings are a `WorkspaceTab` too but
 * have no entry, as the header opens them.
 */
const projectTabs: [tab: WorkspaceTab, label: MessageKey, icon: Icon][] = [
  ['dashboard', 'desktopWorkspace.home', IconHome],
  ['workspace', 'nav.create', IconLayoutBoard],
  ['cases', 'desktopWorkspace.cases', IconListCheck],
  ['milestones', 'milestones.title', IconFlag],
  ['snapshots', 'snapshots.list.title', IconCamera],
];

type Props = { settingsTab: string };

export function TabList({ settingsTab }: Props) {
  const { t } = useTranslation();
  const [isCollapsed] = useMenuCollapsed();
  const { state, access } = useShell();
  const { isInTransition } = state;
  // `isLoadingError` is true only when the first read failed. If a later refetch fails, the
  // project data is still there and the tabs stay usable. The settings button looks at
  // `isInTransition` alone, so it works without a project.
  const isDisabled = !state.projectId || access.project.isLoadingError || isInTransition;
  // `false || undefined` leaves the attribute out altogether, where a plain false would be written
  // as "false" and still match a selector for its presence.
  return (
    <Tabs.List
      className={`${block}__tab-list`}
      aria-label={t('desktopWorkspace.projectNavigation')}
      data-collapsed={isCollapsed || undefined}
    >
      {projectTabs.map(([tab, label, icon]) => (
        <TabButton key={tab} value={tab} {...{ label, icon, isCollapsed, isDisabled }} />
      ))}
      <FetchingSign />
      <TabButton
        className={`${block}__settings-tab`}
        value={settingsTab}
        // A tab stop of its own, as without a project no other tab can take the focus.
        tabIndex={0}
        label="nav.settings"
        icon={IconSettings}
        isCollapsed={isCollapsed}
        isDisabled={isInTransition}
      />
    </Tabs.List>
  );
}

type TabButtonProps = {
  value: string;
  label: MessageKey;
  icon: Icon;
  isCollapsed: boolean;
  isDisabled?: boolean;
  className?: string;
  tabIndex?: number;
};

/**
 * The rest holds `value` and `tabIndex` for the Mantine tab. The tooltip repeats the label only
 * while the menu is collapsed. Without an extra class the template ends in a space, which
 * `trimEnd` removes.
 */
function TabButton({ label, icon: Icon, isCollapsed, isDisabled, className = '', ...tab }: TabButtonProps) {
  const { t } = useTranslation();
  return (
    <Tooltip
      className={`${block}__menu-tooltip`}
      label={t(label)}
      position="right"
      openDelay={200}
      disabled={!isCollapsed}
      events={{ hover: true, focus: true, touch: false }}
    >
      <Tabs.Tab {...tab} className={`${block}__tab ${className}`.trimEnd()} disabled={isDisabled}>
        <Icon className={`${block}__tab-icon`} size={18} aria-hidden />
        <span className={`${block}__tab-label`}>{t(label)}</span>
      </Tabs.Tab>
    </Tooltip>
  );
}

/** Has its own place below the tabs, which neither move nor stop working while it shows. */
function FetchingSign() {
  const { t } = useTranslation();
  const { state } = useShell();
  // `exact` counts only the read of the project itself, not queries whose longer keys begin the
  // same way. The comparison matters for the output as well, since React would render a bare 0 as
  // text.
  const isFetching = useIsFetching({ queryKey: projectKeys.detail(state.projectId), exact: true }) > 0;
  return (
    isFetching && (
      <div className={`${block}__menu-fetching`}>
        <Loader className={`${block}__menu-loader`} size={14} aria-label={t('common.loading')} />
      </div>
    )
  );
}
