/*
 * Leads the user from the probe of the model to the consent and then to the request. The probe
 * leaves a receipt in the panel state, and the submit button stays disabled until there is one.
 * The consent is held here and starts unchecked with each mount. Once a request was answered or is
 * left unanswered, the submit button disappears.
 */
import { Button, Checkbox, Group, Stack, Text, TextInput } from '@mantine/core';
import { type FormEvent, useState } from 'react';
import { DISCOVERY_MODEL_ID } from '../../core/data/model-probes/model-probe.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { AnalysisPanel } from './use-analysis-panel.ts';

/** Requests an analysis. Before that, the model has to answer a probe and the user has to allow what is sent. */
export function AnalysisRequestForm({ panel }: { panel: AnalysisPanel }) {
  const { t } = useTranslation();
  const [hasConsented, setHasConsented] = useState(false);
  const [isMissing, setIsMissing] = useState(false);
  const { canAsk, receipt, evidence } = panel;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // A submission without consent sends nothing and only turns on the error of the checkbox. The
    // error also depends on `hasConsented`, so ticking the box hides it at once, without another
    // submission. `panel.submit` tests `canAsk` and the receipt itself, so it doesn't rely on the
    // disabled button.
    setIsMissing(!hasConsented);
    if (hasConsented) panel.submit();
  };
  return (
    <form noValidate onSubmit={submit}>
      <Stack gap="sm">
        {!evidence?.analysisEnabled && <Text size="sm">{t('failureAnalysis.disabled')}</Text>}
        <TextInput label={t('failureAnalysis.model')} value={DISCOVERY_MODEL_ID} readOnly />
        <Text size="sm" c="dimmed">
          {t('failureAnalysis.probeNotice')}
        </Text>
        <Group gap="sm">
          <Button variant="default" loading={panel.isProbing} disabled={!canAsk} onClick={panel.probe}>
            {t('failureAnalysis.probe')}
          </Button>
          <Text size="sm" role="status">
            {receipt && `${t('failureAnalysis.actualModel')}: ${receipt.actualModel}`}
          </Text>
        </Group>
        <Checkbox
          label={t('failureAnalysis.consent')}
          checked={hasConsented}
          onChange={({ currentTarget }) => setHasConsented(currentTarget.checked)}
          disabled={!canAsk}
          error={isMissing && !hasConsented && t('failureAnalysis.validation')}
        />
        {!panel.unanswered && !panel.hasAsked && (
          <Button type="submit" w="fit-content" disabled={!canAsk || !receipt}>
            {t('failureAnalysis.submit')}
          </Button>
        )}
      </Stack>
    </form>
  );
}
