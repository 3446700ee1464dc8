import { Alert, Button, Loader, Select, Text, Title } from '@mantine/core';
import { useState } from 'react';
import { lastKnown } from '../../../core/data/mobile-runs/last-known.ts';
import { useReload } from '../../../core/data/reading/use-reload.ts';
import { isFirstLoading, useStandingFailure } from '../../../core/data/reading/use-standing-failure.ts';
import { useWebRunEvidence } from '../../../core/data/web-runs/use-web-run-evidence.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { EvidenceCounts } from './evidence-counts.tsx';
import { missingEvidenceKey } from './missing-evidence-key.ts';
import { useEvidenceAddress } from './use-evidence-address.ts';
import './web-run-evidence.css';

type Props = {
  projectId: string;
  runId: string;
  /** Only the pictures of this step of the test case. */
  sourceStepId?: string;
  enabled: boolean;
  /** Pictures may still arrive. */
  polling: boolean;
  visible: boolean;
  /** The list is read again whenever this text changes. */
  revision: string;
  /** Whether the run was to take pictures; null when that is unknown. */
  captureEvidence?: boolean | null;
  anchorId?: string;
};

/** The masked screenshots that a run saved, one at a time. */
export function WebRunEvidence({ captureEvidence, anchorId, ...source }: Props) {
  const { t } = useTranslation();
  const { projectId, runId, sourceStepId, enabled, visible } = source;
  const [pickedId, setPickedId] = useState<string>();
  const [refreshes, setRefreshes] = useState(0);
  const list = useWebRunEvidence(source);
  const failure = useStandingFailure(list);
  const { isReloading, reload } = useReload(list.refetch);

  const known = lastKnown(list);
  const ready = known?.artifacts.filter(({ status }) => status === 'READY') ?? [];
  const selectedId = (ready.find(({ id }) => id === pickedId) ?? ready.at(-1))?.id;
  const picture = useEvidenceAddress(
    { projectId, runId, artifactId: selectedId },
    [projectId, runId, sourceStepId ?? '', selectedId, refreshes].join(':'),
    enabled && visible && selectedId !== undefined,
  );
  const refresh = () => {
    setRefreshes((count) => count + 1);
    reload();
  };

  return (
    <section id={anchorId} className="vostrel-web-run-evidence">
      <div className="vostrel-web-run-evidence__head">
        <Title order={3} size="h4">
          {t('webExecution.screenshots')}
        </Title>
        <Button variant="default" size="xs" loading={isReloading} disabled={!enabled} onClick={refresh}>
          {t('webExecution.refresh')}
        </Button>
      </div>
      <Text size="sm" c="dimmed">
        {t('webExecution.screenshotNotice')}
      </Text>
      {isFirstLoading(list) && <Loader size="sm" aria-label={t('common.loading')} />}
      {(failure !== null || picture.isFailed) && (
        <Alert color="yellow" role="alert">
          {t('webExecution.imageError')}
        </Alert>
      )}
      {known && <EvidenceCounts list={known} isOfStep={sourceStepId !== undefined} />}
      {known && ready.length === 0 && (
        <Text size="sm">{t(missingEvidenceKey(known.artifacts, captureEvidence))}</Text>
      )}
      {selectedId && (
        <Select
          label={t('webExecution.screenshotSelection')}
          data={ready.map(({ id }, index) => ({
            value: id,
            label: t('webExecution.screenshotNumber', { number: index + 1 }),
          }))}
          value={selectedId}
          onChange={(id) => id && setPickedId(id)}
          allowDeselect={false}
          maw={320}
        />
      )}
      {picture.url && (
        <img
          className="vostrel-web-run-evidence__picture"
          src={picture.url}
          alt={t('webExecution.screenshots')}
          referrerPolicy="no-referrer"
          onError={picture.refuse}
        />
      )}
    </section>
  );
}
