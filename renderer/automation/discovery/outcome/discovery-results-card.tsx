import { Badge, Group, Loader, Text, Title } from '@mantine/core';
import { useId } from 'react';
import type { DiscoveryErrorCode } from '../../../../shared/contracts/discovery/discovery-codes.ts';
import { DISCOVERY_ERRORS } from '../../../../shared/contracts/discovery/discovery-errors.ts';
import type { DiscoveryRunSummary } from '../../../../shared/contracts/discovery/discovery-run.ts';
import { FailureAlert } from '../../../core/controls/states/failure-alert.tsx';
import type { DiscoveryResults } from '../../../core/data/discovery/discovery-results.ts';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { formatNumber } from '../../../core/language/format-number.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import './results.css';

type Props = {
  data: DiscoveryResults | undefined;
  /** What this computer knows of the run's end beside the service. */
  errorCode: DiscoveryErrorCode | null;
  loading: boolean;
  /** Whether the results could not be read. */
  error: boolean;
  onRetry: () => void;
};

const block = 'vostrel-discovery-results';

const endingOf = ({ status }: DiscoveryRunSummary) =>
  status === 'COMPLETED' || status === 'FAILED' || status === 'CANCELLED' ? status : 'FINISHED';
const endingColors = { COMPLETED: 'teal', FAILED: 'red', CANCELLED: 'gray', FINISHED: 'gray' };

/** What an exploration has left in the project, and why it ended. */
export function DiscoveryResultsCard({ data, errorCode, loading, error, onRetry }: Props) {
  const { t } = useTranslation();
  const titleId = useId();
  const ending = data && !error && endingOf(data.run);
  return (
    <section className={`${block}__root`} aria-labelledby={titleId}>
      <Group gap="sm">
        <Title order={3} size="h4" id={titleId}>
          {t('appDiscovery.results.title')}
        </Title>
        {ending && (
          <Badge variant="light" color={endingColors[ending]}>
            {t(`appDiscovery.ui.${ending}`)}
          </Badge>
        )}
      </Group>
      {error && (
        <FailureAlert action={t('appDiscovery.results.retry')} onAction={onRetry} isBusy={loading}>
          {t('appDiscovery.results.error')}
        </FailureAlert>
      )}
      {data && <Results data={data} errorCode={data.run.errorCode ?? errorCode} />}
      {!data && !error && (
        <Group gap="xs" role="status">
          <Loader size="sm" aria-hidden />
          <Text size="sm">{t('appDiscovery.results.loading')}</Text>
        </Group>
      )}
    </section>
  );
}

type ResultsProps = { data: DiscoveryResults; errorCode: DiscoveryErrorCode | null };

function Results({ data: { run, createdDesigns, createdTestCases }, errorCode }: ResultsProps) {
  const { t, language } = useTranslation();
  const { counts, completedAt } = run;
  const figures = { designs: createdDesigns, testCases: createdTestCases, aiCalls: counts.modelCalls };
  return (
    <>
      {errorCode && (
        <Text size="sm">
          {t('appDiscovery.results.terminationReason', { reason: t(DISCOVERY_ERRORS[errorCode]) })}
        </Text>
      )}
      <dl className={`${block}__figures`}>
        {(['designs', 'testCases', 'aiCalls'] as const).map((name) => (
          <div key={name} className={`${block}__figure`}>
            <dt>{t(`appDiscovery.results.${name}`)}</dt>
            <dd>{formatNumber(language, figures[name])}</dd>
          </div>
        ))}
      </dl>
      {createdDesigns + createdTestCases === 0 && <Text size="sm">{t('appDiscovery.results.empty')}</Text>}
      <div>
        <Text size="xs" c="dimmed">
          {t('appDiscovery.results.countHelp')}
        </Text>
        <Text size="xs" c="dimmed">
          {t('appDiscovery.results.aiHelp', { decisions: counts.decisionCalls, assets: counts.assetCalls })}
        </Text>
        {completedAt && (
          <Text size="xs" c="dimmed">
            {t('appDiscovery.results.completedAt', { time: formatMoment(language, completedAt) })}
          </Text>
        )}
      </div>
    </>
  );
}
