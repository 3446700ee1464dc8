import { Drawer } from '@mantine/core';
import type { ComponentProps } from 'react';
import { WORKSPACE_MODAL_CLASSES } from '../../core/controls/dialogs/confirm.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RunnerResultsPanel } from './runner-results-panel.tsx';

type Props = ComponentProps<typeof RunnerResultsPanel> & { opened: boolean; onClose: () => void };

/** Shows a runner's results beside the page that names it. */
export function RunnerResultsDrawer({ opened, onClose, ...panel }: Props) {
  const { t } = useTranslation();
  return (
    <Drawer
      classNames={WORKSPACE_MODAL_CLASSES}
      opened={opened}
      onClose={onClose}
      position="right"
      size="min(720px, 100vw)"
      title={t('desktopWorkspace.results')}
      closeButtonProps={{ 'aria-label': t('common.close') }}
    >
      <RunnerResultsPanel key={panel.runnerId} {...panel} />
    </Drawer>
  );
}
