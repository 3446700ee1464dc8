/*
 * Draws the switch that decides whether a stopped run keeps its results, and writes the choice to
 * the state behind `page.stopping`.
 */
import { Switch, Text } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { DiscoveryPage } from './use-discovery-page.ts';

/** Whether the results are kept when the user ends a run. */
export function StopSettings({ page }: { page: DiscoveryPage }) {
  const { t } = useTranslation();
  // `phase` and `isTransitioning` both lock the switch: a stop takes the value when it is called,
  // so a later change would not reach it.
  const { phase, stopping, isTransitioning } = page;
  return (
    <div className="vostrel-app-discovery-panel__stop-settings">
      <Text size="sm">{phase === 'RUNNING' && t('appDiscovery.ui.continuousHelp')}</Text>
      <Switch
        size="xs"
        label={t('appDiscovery.ui.preserve')}
        description={t('appDiscovery.ui.preserveHelp')}
        checked={stopping.preserveResults}
        onChange={({ currentTarget }) => stopping.setPreserveResults(currentTarget.checked)}
        disabled={isTransitioning || phase === 'STOPPING'}
      />
    </div>
  );
}
