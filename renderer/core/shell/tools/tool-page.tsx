import { Button } from '@mantine/core';
import { IconArrowLeft } from '@tabler/icons-react';
import type { ReactNode } from 'react';
import { ScreenBoundary } from '../../controls/screen-boundary.tsx';
import { useTranslation } from '../../language/use-translation.ts';
import { ComingScreen } from '../coming-screen.tsx';
import type { DesktopShellTab } from '../place/shell-tab.ts';
import { useWorkspace } from '../place/use-workspace.ts';
import { DiagnosticsPage } from './diagnostics-page.tsx';
import { OfflineAlert } from './offline-alert.tsx';
import { OverviewPage } from './overview-page.tsx';
import './tools.css';

const pages: Partial<Record<DesktopShellTab, ReactNode>> = {
  overview: <OverviewPage />,
  editor: <ComingScreen screen="editor" />,
  diagnostics: <DiagnosticsPage />,
  inspector: <ComingScreen screen="inspector" />,
  execution: <ComingScreen screen="execution" />,
  discovery: <ComingScreen screen="discovery" />,
};

/** The page of the current tool, with what concerns them all above it. */
export function ToolPage() {
  const { t } = useTranslation();
  const { isOnline, state, selectShellTab } = useWorkspace();
  return (
    <div className="vostrel-desktop-tool">
      {state.shellTab !== 'discovery' && (
        <Button
          className="vostrel-desktop-tool__back"
          variant="subtle"
          color="gray"
          size="xs"
          leftSection={<IconArrowLeft size={16} aria-hidden />}
          onClick={() => selectShellTab('workspace')}
        >
          {t('common.back')}
        </Button>
      )}
      {!isOnline && <OfflineAlert />}
      <ScreenBoundary key={state.shellTab}>{pages[state.shellTab]}</ScreenBoundary>
    </div>
  );
}
