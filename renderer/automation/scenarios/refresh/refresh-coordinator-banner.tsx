import { Alert, Button, Text } from '@mantine/core';
import { DISCOVERY_MODEL_ID } from '../../../core/data/model-probes/model-probe.ts';
import { describeApiError } from '../../../core/errors/describe-api-error.ts';
import { discoveryErrorKey } from '../../../core/errors/discovery-error-key.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useRunNews } from '../../runs/followed/use-run-news.ts';
import './scenario-refresh.css';
import { useRefreshCoordinator } from './use-refresh-coordinator.ts';

/** Shows the queue of scenario refreshes, and works through it. */
export function RefreshCoordinatorBanner({ projectId }: { projectId: string }) {
  const { t, language } = useTranslation();
  const { isShown, isPaused, isOutdated, isRefused, halt, setting, queue, ...coordinator } =
    useRefreshCoordinator(projectId);
  const standing = t(isPaused ? 'scenarioRefresh.paused' : 'scenarioRefresh.active');
  useRunNews(isShown ? standing : undefined);
  if (!isShown) return null;

  const reason = () => {
    if (isOutdated) return t('scenarioRefresh.updateModel', { model: DISCOVERY_MODEL_ID });
    if (halt?.errorCode) return t(discoveryErrorKey(halt.errorCode) ?? 'scenarioRefresh.failed');
    return halt && describeApiError(halt.error, language).message;
  };
  const { queued = 0, processing = 0 } = queue ?? {};
  return (
    <Alert color={isPaused ? 'orange' : 'violet'} radius={0} className="vostrel-desktop-refresh-coordinator">
      <div className="vostrel-desktop-refresh-coordinator__content">
        <Text size="sm" fw={600}>
          {standing}
        </Text>
        <Text size="sm">
          {[setting?.model, t('scenarioRefresh.counts', { queued, processing })].filter(Boolean).join(' · ')}
        </Text>
        {(isOutdated || halt) && <Text size="sm">{reason()}</Text>}
        {isRefused && <Text size="sm">{t('scenarioRefresh.unavailable')}</Text>}
        {isPaused && (
          <Button variant="default" size="xs" loading={coordinator.isResuming} onClick={coordinator.resume}>
            {t('scenarioRefresh.resume')}
          </Button>
        )}
      </div>
    </Alert>
  );
}
