/*
 * Turns one candidate record into badges, texts and alerts, without state or requests of its own.
 * Codes in the record are mapped to message keys and then translated. The alerts are independent
 * of each other, so a candidate that is stale, of another app and failed shows three of them.
 */
import { Alert, Badge, Group, List, Loader, Text } from '@mantine/core';
import type { ScenarioGeneration } from '../../../core/data/scenario-authoring/generation-records.ts';
import {
  GENERATION_REASON_KEYS,
  GENERATION_STATUS_KEYS,
  GENERATION_WARNING_KEYS,
} from '../../../core/data/scenario-authoring/message-keys.ts';
import { discoveryErrorKey } from '../../../core/errors/discovery-error-key.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';

/**
 * The caller compares the apps; the record alone can't tell which app is open.
 */
type Props = { candidate: ScenarioGeneration; isOfOtherApp: boolean };

/**
 * A status without an entry, such as QUEUED, gets a gray badge.
 */
const statusColors: Partial<Record<ScenarioGeneration['status'], string>> = {
  REVIEW_REQUIRED: 'violet',
  NEEDS_INPUT: 'orange',
  ACCEPTED: 'green',
  FAILED: 'red',
};

/** A candidate's status and usage, and what keeps it from being reviewed. */
export function CandidateSummary({ candidate, isOfOtherApp }: Props) {
  const { t } = useTranslation();
  const { status, usage, errorCode } = candidate;
  // The outer record can exist before its content does. The empty defaults then leave out both the
  // alert and the warnings.
  const { missingInputs = [], warnings = [] } = candidate.candidate ?? {};
  const errorKey = discoveryErrorKey(errorCode);
  // A count of 0 is shown as 0; only an absent count becomes the words for unknown usage.
  const tokens = usage?.totalTokens ?? t('scenarioGeneration.usageUnknown');
  return (
    <>
      <Group gap="xs">
        <Badge variant="light" color={statusColors[status] ?? 'gray'}>
          {t(GENERATION_STATUS_KEYS[status])}
        </Badge>
        {(status === 'QUEUED' || status === 'GENERATING') && <Loader size="xs" aria-hidden />}
        <Text size="sm">{candidate.actualModel ?? candidate.selectedModel}</Text>
      </Group>
      <Text size="sm" c="dimmed">
        {t('scenarioGeneration.usage', { count: candidate.providerAttempts, tokens })}
      </Text>
      {candidate.reusedFromGenerationId && <Text size="sm">{t('scenarioGeneration.metadataReuse')}</Text>}
      {isOfOtherApp && <Alert color="orange">{t('scenarioRefresh.appMismatch')}</Alert>}
      {!candidate.contextCurrent && <Alert color="orange">{t('scenarioGeneration.stale')}</Alert>}
      {errorKey && (
        <Alert color="red" role="alert">
          {t(errorKey)}
        </Alert>
      )}
      {missingInputs.length > 0 && (
        <Alert color="orange">
          <List size="sm">
            {missingInputs.map(({ sourceStepRef, reason }) => {
              // 'step_3' gives '3', while 'step_3a' or an absent reference gives undefined. The
              // step is then filtered out below, and the reason stands alone without a stray
              // separator.
              const index = sourceStepRef?.match(/^step_(\d+)$/)?.[1];
              const step = index && t('desktopScenario.tcStepIndex', { index });
              return (
                <List.Item key={`${sourceStepRef} ${reason}`}>
                  {[step, reason && t(GENERATION_REASON_KEYS[reason])].filter(Boolean).join(' · ')}
                </List.Item>
              );
            })}
          </List>
        </Alert>
      )}
      {warnings.map((warning) => (
        <Text key={warning} size="sm">
          {t(GENERATION_WARNING_KEYS[warning])}
        </Text>
      ))}
    </>
  );
}
