/*
 * Offers the three model actions, probing, generating and reusing, and shows how each stands.
 * Probing and reusing are called from their own buttons, while generating submits the surrounding
 * form. A single error area serves them all, and a probe's failure takes precedence over a
 * generation's error.
 */
import { Button, Group, Text, TextInput } from '@mantine/core';
import { WorkspaceStateView } from '../../../core/controls/states/workspace-state-view.tsx';
import { DISCOVERY_MODEL_ID } from '../../../core/data/model-probes/model-probe.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { CandidateWriting } from './use-candidate-writing.ts';
import type { ScenarioGenerationWork } from './use-scenario-generation.ts';

type Props = { work: ScenarioGenerationWork; writing: CandidateWriting };

/** Probes the model and has it write a scenario. A notice says beforehand what may cost money. */
export function ModelFields({ work, writing }: Props) {
  const { t } = useTranslation();
  const { probing, isLocked, isGenerating, generate } = work;
  // Its presence switches the status line from the advice to check compatibility to the name of
  // the model that answered.
  const { receipt } = probing;
  // Generating and reusing share one mutation, so the pending request tells which button should
  // spin: requestFor adds reuseOnly just for a reuse. isPending is tested first because `in`
  // throws on undefined, which variables can be before a request.
  const isReusing = generate.isPending && 'reuseOnly' in generate.variables;
  return (
    <>
      <div className="vostrel-desktop-scenario-generation__row">
        <TextInput
          label={t('scenarioGeneration.model')}
          description={t('scenarioGeneration.probeNotice')}
          value={DISCOVERY_MODEL_ID}
          readOnly
        />
        <Button variant="default" loading={probing.isProbing} disabled={isLocked} onClick={probing.probe}>
          {t('scenarioGeneration.probe')}
        </Button>
      </div>
      <Text size="sm" role="status">
        {receipt
          ? t('scenarioGeneration.probeReady', { model: receipt.actualModel })
          : t('scenarioGeneration.checkCompatibility')}
      </Text>
      <Group gap="sm">
        <Button type="submit" loading={isGenerating && !isReusing} disabled={!writing.canGenerate}>
          {t('scenarioGeneration.generate')}
        </Button>
        <Button
          variant="default"
          loading={isReusing}
          disabled={!writing.canReuse}
          onClick={() => void writing.reuse()}
        >
          {t('scenarioGeneration.reuse')}
        </Button>
      </Group>
      <Text size="xs" c="dimmed">
        {t('scenarioGeneration.reuseNotice')}
      </Text>
      <WorkspaceStateView error={probing.failure ?? generate.error} centered={false} />
    </>
  );
}
