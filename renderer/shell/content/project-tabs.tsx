import { Tabs } from '@mantine/core';
import { WorkspaceTab } from '../place/desktop-route.ts';
import { isToolTab } from '../place/shell-tab.ts';
import { useShell } from '../place/use-shell.ts';
import { ToolPage } from '../tools/tool-page.tsx';
import { ApplicationSettings } from './application-settings.tsx';
import { ProjectPanel } from './project-panel.tsx';
import { TabList } from './tab-list.tsx';

const block = 'vostrel-desktop-workspace';
const settingsTab = 'app-settings';

/** The project's tabs with the settings of the application, and the tools, which have no tab. */
export function ProjectTabs() {
  const { state, openTab, requestOpenSettings } = useShell();
  const { shellTab, view } = state;
  const isTool = isToolTab(shellTab);
  const selectedTab = shellTab === 'settings' ? settingsTab : view.tab;

  return (
    <Tabs
      unstyled
      className={`${block}__tabs`}
      orientation="vertical"
      value={isTool ? null : selectedTab}
      onChange={(tab) => (tab === settingsTab ? requestOpenSettings() : openTab(WorkspaceTab.parse(tab)))}
      // Arrow keys only move the focus, or passing a tab would count as a visit.
      activateTabWithKeyboard={false}
      keepMounted={false}
      keepMountedMode="display-none"
    >
      <TabList settingsTab={settingsTab} />
      {/* Stays mounted behind a tool: what is typed there must still be there afterwards. */}
      <Tabs.Panel className={`${block}__tab-panel`} value={view.tab} keepMounted>
        <ProjectPanel />
      </Tabs.Panel>
      <Tabs.Panel className={`${block}__tab-panel ${block}__settings-panel`} value={settingsTab}>
        <ApplicationSettings />
      </Tabs.Panel>
      <div className={`${block}__auxiliary-page`} data-shell-tab={shellTab} hidden={!isTool}>
        <ToolPage />
      </div>
    </Tabs>
  );
}
