import { Badge, Button, Text, Title } from '@mantine/core';
import { IconPlayerStop, IconPlus } from '@tabler/icons-react';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { DiscoveryPage } from './use-discovery-page.ts';

const block = 'vostrel-app-discovery-panel';

/** The exploration's phase, and the buttons that end it or begin another one. */
export function DiscoveryToolbar({ page, titleId }: { page: DiscoveryPage; titleId: string }) {
  const { t } = useTranslation();
  const { state, phase, runId, isLive, isFinished, isTransitioning, starting, run, worker } = page;
  // They come by themselves then, so there is nothing to end.
  const areResultsOnTheirWay =
    phase === 'FINALIZING' && !state?.awaitsService && page.stopping.preserveResults;
  const counts = isLive ? run.data?.counts : undefined;
  return (
    <header className={`${block}__toolbar`}>
      <div className={`${block}__heading`}>
        <Title order={2} size="h3" id={titleId} className="vostrel-app-discovery-page-title">
          {t('appDiscovery.ui.title')}
        </Title>
        {!state?.exploredElsewhere && (
          <Badge variant="light" color={isLive ? 'blue' : 'gray'}>
            {t(`appDiscovery.ui.${phase}`)}
          </Badge>
        )}
        {counts && (
          <Text size="sm" className={`${block}__counts`}>
            {t('appDiscovery.ui.counts', {
              screens: counts.screens,
              actions: counts.actions,
              calls: counts.modelCalls,
            })}
          </Text>
        )}
      </div>
      {isLive && runId && (
        <Button
          color="red"
          variant="light"
          leftSection={<IconPlayerStop size={16} aria-hidden />}
          loading={worker.cancel.isPending}
          disabled={starting.isStarting || phase === 'STOPPING' || areResultsOnTheirWay}
          onClick={page.stopping.stop}
        >
          {t('appDiscovery.ui.stop')}
        </Button>
      )}
      {isFinished && (
        <Button
          leftSection={<IconPlus size={16} aria-hidden />}
          loading={page.retrying.isReloading}
          disabled={isTransitioning}
          onClick={page.startAnew}
        >
          {t('appDiscovery.ui.newExploration')}
        </Button>
      )}
    </header>
  );
}
