/*
 * Draws the header button that opens the discovery tab, with the current phase as a badge while an
 * exploration is live. One reading of the project's discovery state feeds both the badge and the
 * hook that refreshes afterwards, so that hook runs only while this button is mounted.
 */
import { Badge, Button } from '@mantine/core';
import { IconCompass } from '@tabler/icons-react';
import { isLiveDiscovery } from '../../automation/discovery/live-discovery.ts';
import { useRefreshAfterDiscovery } from '../../automation/discovery/use-refresh-after-discovery.ts';
import { useDiscoveryState } from '../../core/data/discovery/use-discovery-state.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useShell } from '../place/use-shell.ts';

/** Leads to the exploration of the project's app, and shows on every screen how far it is. */
export function DiscoveryButton() {
  const { t } = useTranslation();
  const { state, selectShellTab } = useShell();
  const { projectId, shellTab } = state;
  const { data: exploration } = useDiscoveryState(projectId);
  useRefreshAfterDiscovery(projectId, exploration);
  const isExploring = shellTab === 'discovery';
  // The live check comes before `phase` is read, as there is no exploration until the first answer
  // arrives. On the open tab the button is filled, and the badge turns white to stand out from it.
  return (
    <Button
      className="vostrel-desktop-shell__discovery"
      variant={isExploring ? 'filled' : 'default'}
      leftSection={<IconCompass size={18} aria-hidden />}
      rightSection={
        isLiveDiscovery(exploration) && (
          <Badge size="sm" variant={isExploring ? 'white' : 'light'}>
            {t(`appDiscovery.ui.${exploration.phase}`)}
          </Badge>
        )
      }
      aria-current={isExploring ? 'page' : undefined}
      onClick={() => selectShellTab('discovery')}
    >
      {t('appDiscovery.ui.title')}
    </Button>
  );
}
