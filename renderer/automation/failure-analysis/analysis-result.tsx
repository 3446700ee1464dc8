/*
 * Renders one analysis as a card: its status, an error if it has one, the summary with its
 * findings, and the models, attempts and tokens at the end. Error and result are tested
 * separately, so a record without either still shows status and usage. Texts of the model carry
 * their own `lang`, since they needn't be in the language of the interface.
 */
import { Badge, Card, Group, Stack, Text } from '@mantine/core';
import { DISCOVERY_ERRORS } from '../../../shared/contracts/discovery/discovery-errors.ts';
import {
  analysisStatusKey,
  FAILURE_ANALYSIS_CHECK_KEYS,
} from '../../core/data/failure-analysis/failure-analysis-keys.ts';
import type { FailureAnalysisRecord } from '../../core/data/failure-analysis/failure-analysis-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';

/** The model's explanation of the failure, and what it has used. */
export function AnalysisResult({ analysis }: { analysis: FailureAnalysisRecord }) {
  const { t } = useTranslation();
  const { errorCode, selectedModel, actualModel, reservedProviderAttempts, usage, result } = analysis;
  /** Events have no name that a user knows. */
  const placeOf = (eventRef: string) => {
    // The reference is split at its underscores: 'step_3' becomes '#3:', and 'source_2' becomes
    // the translated step label with index 2 and a colon. Another kind gives an empty string, so
    // its explanation stands without a place. A reference without an underscore has an empty
    // index.
    const [kind, index = ''] = eventRef.split('_');
    if (kind === 'source') return `${t('desktopScenario.tcStepIndex', { index })}:`;
    return kind === 'step' ? `#${index}:` : '';
  };
  // Stands in for a missing model name or token count. The `??` below replaces only null and
  // undefined, so a usage of 0 tokens is shown as 0.
  const unknown = t('failureAnalysis.unavailable');
  return (
    <Card withBorder className="vostrel-desktop-failure-analysis__result">
      <Stack gap="sm">
        <Text fw={600}>{t(analysisStatusKey(analysis))}</Text>
        {errorCode && <Text size="sm">{t(DISCOVERY_ERRORS[errorCode])}</Text>}
        {result && (
          <>
            <Text size="sm" lang={writtenLanguage(result.summary)}>
              {result.summary}
            </Text>
            {result.findings.map(({ eventRef, explanation, checks }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the findings of an analysis never change.
              <div key={index}>
                <Text size="sm">
                  {placeOf(eventRef)} <span lang={writtenLanguage(explanation)}>{explanation}</span>
                </Text>
                <Group gap="xs" mt={4}>
                  {checks.map((check) => (
                    <Badge key={check} variant="light">
                      {t(FAILURE_ANALYSIS_CHECK_KEYS[check])}
                    </Badge>
                  ))}
                </Group>
              </div>
            ))}
          </>
        )}
        <Text size="xs" c="dimmed" component="div">
          <div>
            {t('failureAnalysis.model')}: {selectedModel} / {t('failureAnalysis.actualModel')}:{' '}
            {actualModel ?? unknown}
          </div>
          <div>
            {t('failureAnalysis.attempts')}: {reservedProviderAttempts}
          </div>
          <div>
            {t('failureAnalysis.usage')}: {usage?.totalTokens ?? unknown}
          </div>
          <div>{t('failureAnalysis.cost')}</div>
        </Text>
      </Stack>
    </Card>
  );
}
