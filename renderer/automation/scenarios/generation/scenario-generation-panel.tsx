/*
 * Builds the work object once from the props and passes it down, so the form, the candidate and
 * the refresh history share the same choices and the same lock. The service's capabilities decide
 * what appears: the generation part when supported, a notice when they were read and don't support
 * it. Within that part, the chosen generationId selects the candidate query, whose result is shown
 * below the list.
 */
import { Alert, Select, Text, Title } from '@mantine/core';
import { useId } from 'react';
import { QueryStateView } from '../../../core/controls/states/query-state-view.tsx';
import { useEmptyMessage } from '../../../core/controls/use-empty-message.ts';
import { DISCOVERY_MODEL_ID } from '../../../core/data/model-probes/model-probe.ts';
import { GENERATION_STATUS_KEYS } from '../../../core/data/scenario-authoring/message-keys.ts';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useRunNews } from '../../runs/followed/use-run-news.ts';
import { ScenarioRefreshHistory } from '../refresh/scenario-refresh-history.tsx';
import { CandidateView } from './candidate-view.tsx';
import { GenerationForm } from './generation-form.tsx';
import './scenario-generation.css';
import {
  type ScenarioGenerationProps,
  type ScenarioGenerationWork,
  useScenarioGeneration,
} from './use-scenario-generation.ts';

/** Has a scenario written from a test case and the collected screens of its app. */
export function ScenarioGenerationPanel(props: ScenarioGenerationProps) {
  const { t } = useTranslation();
  // Generated, so the heading and the section's aria-labelledby match even with several panels on
  // a page.
  const titleId = useId();
  const work = useScenarioGeneration(props);
  // isSupported alone can't tell unsupported from not read yet. The notice therefore also waits
  // for capabilities.isSuccess, and does not flash up during loading.
  const { projectId, testCaseId, enabled, capabilities, isSupported, choose } = work;
  return (
    <section className="vostrel-desktop-scenario-generation" aria-labelledby={titleId}>
      <Title order={3} size="h5" id={titleId}>
        {t('scenarioGeneration.title')}
      </Title>
      <Text size="sm" c="dimmed">
        {t('scenarioGeneration.description')}
      </Text>
      {props.isReadOnly && <Alert color="gray">{t('desktopWorkspace.readOnly')}</Alert>}
      <QueryStateView query={capabilities} enabled={enabled} centered={false} />
      {isSupported && <Generation work={work} />}
      {!isSupported && capabilities.isSuccess && (
        <Alert color="gray">{t('scenarioGeneration.unavailable')}</Alert>
      )}
      <ScenarioRefreshHistory
        projectId={projectId}
        testCaseId={testCaseId}
        enabled={enabled}
        supported={isSupported}
        disabled={work.isLocked}
        selection={{
          model: DISCOVERY_MODEL_ID,
          mappingRef: work.mapping?.id,
          receipt: work.probing.receipt,
        }}
        onCandidate={(generationId) => choose({ generationId })}
      />
      {work.installationDialog}
    </section>
  );
}

/**
 * Mounted only while generation is supported. The candidate's view is keyed by its id, so choosing
 * another candidate starts it afresh and an open secret dialog isn't carried over.
 */
function Generation({ work }: { work: ScenarioGenerationWork }) {
  const { t, language } = useTranslation();
  const { app, setup, candidate, choices, choose } = work;
  // An absent choice is '' here but null for the select, so it is converted both ways. saved is
  // compared with generationId before its notice is shown; otherwise the version saved from one
  // candidate would be announced beside another.
  const { generationId, saved } = choices;
  // Gets nothing until the candidate has been read, then its status in words.
  useRunNews(candidate.data && t(GENERATION_STATUS_KEYS[candidate.data.status]));
  // Empty until the setup is read, and limited to this app. The refresh history can choose an id
  // without consulting this list, so CandidateView compares the app again. The unfiltered list
  // goes to useEmptyMessage, so that hook sees candidates of other apps too.
  const candidates = setup.data?.generations.filter(({ appId }) => appId === app.id) ?? [];
  return (
    <>
      <Text size="sm">{t('scenarioGeneration.QUERY_ONLY')}</Text>
      <QueryStateView query={setup} enabled={work.enabled} centered={false} />
      {work.refusal && !work.isBusy && <Alert color="blue">{t(work.refusal)}</Alert>}
      <GenerationForm work={work} />
      <Select
        label={t('scenarioGeneration.candidates')}
        data={candidates.map(({ id, createdAt, status }) => ({
          value: id,
          label: t('scenarioGeneration.candidateOption', {
            date: formatMoment(language, createdAt),
            // The one on screen is read more often than the list.
            status: t(GENERATION_STATUS_KEYS[id === candidate.data?.id ? candidate.data.status : status]),
          }),
        }))}
        value={generationId || null}
        onChange={(id) => choose({ generationId: id ?? '' })}
        allowDeselect={false}
        disabled={work.isLocked}
        nothingFoundMessage={useEmptyMessage(setup.data?.generations)}
      />
      <QueryStateView query={candidate} enabled={work.enabled} centered={false} />
      {candidate.data && <CandidateView key={candidate.data.id} work={work} candidate={candidate.data} />}
      {saved && saved.generationId === generationId && (
        <Alert color="green" role="alert">
          {t('scenarioGeneration.saved', { version: saved.versionNumber })}
        </Alert>
      )}
      <Text size="sm" c="dimmed">
        {t('scenarioGeneration.repeatNotice')}
      </Text>
    </>
  );
}
