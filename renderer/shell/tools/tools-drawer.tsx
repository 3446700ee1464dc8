import { ActionIcon, Divider, Drawer, Group, NavLink, Stack, Text, Tooltip } from '@mantine/core';
import {
  type Icon,
  IconDeviceMobileSearch,
  IconFolders,
  IconLayoutDashboard,
  IconLogout,
  IconPlayerPlay,
  IconRoute,
  IconSettings,
  IconStethoscope,
} from '@tabler/icons-react';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useSignedIn } from '../../core/session/use-signed-in.ts';
import type { DesktopShellTab } from '../place/shell-tab.ts';
import { useShell } from '../place/use-shell.ts';

const tools: [tab: Exclude<DesktopShellTab, 'discovery'>, icon: Icon][] = [
  ['overview', IconLayoutDashboard],
  ['workspace', IconFolders],
  ['editor', IconRoute],
  ['inspector', IconDeviceMobileSearch],
  ['diagnostics', IconStethoscope],
  ['execution', IconPlayerPlay],
  ['settings', IconSettings],
];

/** Leads to the tools of this computer, which belong to no project. */
export function ToolsDrawer() {
  const { t } = useTranslation();
  const { state, moves, leave, selectShellTab } = useShell();
  const { session, keeper } = useSignedIn();
  return (
    <Drawer
      opened={state.areToolsOpen}
      onClose={() => moves.report({ areToolsOpen: false })}
      position="right"
      size={320}
      title={t('desktopShell.tools')}
      closeButtonProps={{ 'aria-label': t('common.close') }}
    >
      <Stack gap={4}>
        {tools.map(([tab, ToolIcon]) => (
          <NavLink
            key={tab}
            component="button"
            label={t(`desktopFrame.tool.${tab}`)}
            leftSection={<ToolIcon size={18} aria-hidden />}
            active={tab === state.shellTab}
            aria-current={tab === state.shellTab ? 'page' : undefined}
            onClick={() => selectShellTab(tab)}
          />
        ))}
        <Divider my="sm" />
        <Group wrap="nowrap" justify="space-between" px="sm">
          <Text size="sm" truncate title={session.email}>
            {session.email}
          </Text>
          <Tooltip label={t('desktopSettings.logout')}>
            <ActionIcon
              variant="subtle"
              color="gray"
              aria-label={t('desktopSettings.logout')}
              onClick={() => leave('session', keeper.signOutDesktop)}
            >
              <IconLogout size={18} aria-hidden />
            </ActionIcon>
          </Tooltip>
        </Group>
      </Stack>
    </Drawer>
  );
}
