/*
 * Draws the bar with back, forward, the menu switch and the update button. Where the history can
 * go comes from the shell, while the collapsed state comes from `useMenuCollapsed`, which the tab
 * list reads as well.
 */
import { ActionIcon, type ActionIconProps, Tooltip } from '@mantine/core';
import {
  IconArrowLeft,
  IconArrowRight,
  IconLayoutSidebarLeftCollapse,
  IconLayoutSidebarLeftExpand,
} from '@tabler/icons-react';
import { useTranslation } from '../../core/language/use-translation.ts';
import { getDesktopBridge } from '../../core/transport/get-desktop-bridge.ts';
import { useShell } from '../place/use-shell.ts';
import { useMenuCollapsed } from '../use-menu-collapsed.ts';
import './header.css';
import { UpdateButton } from './update-button.tsx';

/**
 * Shared by the three icon buttons to keep them alike. It is spread first, so a prop written on a
 * button itself would win.
 */
const button: ActionIconProps = { variant: 'subtle', color: 'gray', size: 28 };

/** The top of the window, by which it can be moved. */
export function HistoryBar() {
  const { t } = useTranslation();
  const [isMenuCollapsed, setIsMenuCollapsed] = useMenuCollapsed();
  const { history } = useShell();
  // Names what a click will do, not how things stand: a collapsed menu offers to expand. The icon
  // follows the same rule, and `aria-expanded` tells the present state.
  const menuLabel = t(isMenuCollapsed ? 'desktopWorkspace.expandMenu' : 'desktopWorkspace.collapseMenu');
  const MenuIcon = isMenuCollapsed ? IconLayoutSidebarLeftExpand : IconLayoutSidebarLeftCollapse;

  // Only macOS gets the empty element in front, which has neither content nor a handler. At either
  // end of the history the matching button is disabled, so `back` and `forward` aren't called from
  // here with nowhere to go.
  return (
    <nav className="vostrel-desktop-shell__history" aria-label={t('desktopShell.history')}>
      {getDesktopBridge().platform === 'darwin' && <div className="vostrel-desktop-shell__window-buttons" />}
      <Tooltip label={t('common.back')}>
        <ActionIcon
          {...button}
          aria-label={t('common.back')}
          disabled={!history.canGoBack}
          onClick={history.back}
        >
          <IconArrowLeft size={18} aria-hidden />
        </ActionIcon>
      </Tooltip>
      <Tooltip label={t('desktopShell.forward')}>
        <ActionIcon
          {...button}
          aria-label={t('desktopShell.forward')}
          disabled={!history.canGoForward}
          onClick={history.forward}
        >
          <IconArrowRight size={18} aria-hidden />
        </ActionIcon>
      </Tooltip>
      <Tooltip label={menuLabel}>
        <ActionIcon
          {...button}
          aria-label={menuLabel}
          aria-expanded={!isMenuCollapsed}
          onClick={() => setIsMenuCollapsed(!isMenuCollapsed)}
        >
          <MenuIcon size={18} aria-hidden />
        </ActionIcon>
      </Tooltip>
      <UpdateButton />
    </nav>
  );
}
