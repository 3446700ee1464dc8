import { Alert, Button, Group, Text, Title } from '@mantine/core';
import type { ScenarioRunHistory } from '../../../core/data/scenario-authoring/scenario-run-history.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { RecordedRunView, type ReviewProps } from './recorded-run-view.tsx';
import './scenario-validation.css';

type Props = ReviewProps & {
  history: ScenarioRunHistory;
  refresh: () => void;
  refreshing: boolean;
};

/** The runs of one scenario version. With `onReview`, the attempts that count can be reviewed. */
export function ScenarioExecutionHistory({
  history,
  refresh,
  refreshing,
  onReview,
  reviewDisabled = false,
}: Props) {
  const { t } = useTranslation();
  const { sourceCurrent, definitionValid, baselineBuildFingerprint: build, runs } = history;
  return (
    <div className="vostrel-desktop-generation-history">
      <Group justify="space-between" gap="xs">
        <Title order={4} size="h6">
          {t('scenarioGeneration.execution.title', { version: history.versionNumber ?? '?' })}
        </Title>
        <Button variant="default" size="xs" loading={refreshing} onClick={refresh}>
          {t('scenarioGeneration.execution.refresh')}
        </Button>
      </Group>
      <Text size="xs" c="dimmed">
        {t('scenarioGeneration.execution.notice')}
      </Text>
      <Text size="sm" c={sourceCurrent ? undefined : 'orange'}>
        {t(`scenarioGeneration.execution.${sourceCurrent ? 'sourceCurrent' : 'sourceChanged'}`)}
      </Text>
      {!definitionValid && (
        <Alert color="orange">{t('scenarioGeneration.execution.invalidDefinition')}</Alert>
      )}
      {build && (
        <Text size="sm" title={build}>
          {t('scenarioGeneration.execution.baselineBuild', { value: build.slice(0, 12) })}
        </Text>
      )}
      {runs.length === 0 && <Text size="sm">{t('scenarioGeneration.execution.empty')}</Text>}
      <ul className="vostrel-desktop-generation-history__runs">
        {runs.map((run) => (
          <RecordedRunView
            key={run.id}
            run={run}
            onReview={onReview}
            reviewDisabled={reviewDisabled || !sourceCurrent || !definitionValid}
          />
        ))}
      </ul>
      {history.hasMore && (
        <Text size="xs" c="dimmed">
          {t('scenarioGeneration.execution.limit')}
        </Text>
      )}
    </div>
  );
}
