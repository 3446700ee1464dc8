/*
 * Loads the automation scripts of a test case for one environment and shows them, the web script
 * first and then the mobile ones. Picking another environment changes the query's argument;
 * starting a generation sends the environment and language through a separate mutation. Both the
 * query's data and the mutation's state feed the status line above the scripts.
 */
import { Alert, Button, Center, Loader, Select, Text } from '@mantine/core';
import { useState } from 'react';
import { describeApiError } from '../../core/errors/describe-api-error.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { CodeScript } from './code-script.tsx';
import './test-case-code.css';
import { type TestCaseCode, useGenerateTestCaseCode, useTestCaseCode } from './test-case-code.ts';

type Props = {
  projectId: string;
  testCaseId: string;
  /** Offers no new generation. */
  readOnly: boolean;
};

const block = 'vostrel-testcase-code';

/** The scripts that run a test case, with the way to have the one for the web written anew. */
export function TestCaseAutomationCodePanel({ projectId, testCaseId, readOnly }: Props) {
  const { t, language } = useTranslation();
  // Undefined until the user picks one. Until then the query is made without an environment, and
  // the one named in its answer is shown as chosen.
  const [environmentId, setEnvironmentId] = useState<string>();
  const code = useTestCaseCode(projectId, testCaseId, environmentId);
  const generation = useGenerateTestCaseCode(projectId, testCaseId);

  // Waits for a fetch made since mounting, so scripts left in the cache from an earlier opening
  // are not shown as if they were up to date.
  if (!code.isFetchedAfterMount) {
    return (
      <Center mih={200}>
        <Loader size="sm" aria-label={t('common.loading')} />
      </Center>
    );
  }
  // An error takes precedence over data that is still there: after a failed refetch the message
  // and the retry replace the scripts.
  if (code.isError || !code.data) {
    return (
      <div className={`${block}__failure`}>
        <Alert role="alert" color="red">
          {describeApiError(code.error, language).message}
        </Alert>
        <Button size="xs" variant="default" loading={code.isFetching} onClick={() => void code.refetch()}>
          {t('common.retry')}
        </Button>
      </div>
    );
  }

  const { web, mobile, environments, canGenerate } = code.data;
  const chosenId = code.data.environmentId;
  // Busy both while the request is being sent and while the loaded data reports a generation in
  // progress, which may have been started elsewhere.
  const isGenerating = generation.isPending || code.data.generation === 'GENERATING';
  // The generate button needs permission, a chosen environment and a web script that is missing or
  // stale; a current one leaves nothing to renew. It sits beside the select, so without
  // environments neither appears. An error from the mutation takes the place of the generation
  // status.
  return (
    <div className={block}>
      {environments.length > 0 && (
        <div className={`${block}__controls`}>
          <Select
            className={`${block}__environment`}
            label={t('webExecution.environment')}
            data={environments.map(({ id, name }) => ({ value: id, label: name }))}
            value={chosenId}
            allowDeselect={false}
            disabled={generation.isPending}
            onChange={(id) => {
              // Clears the outcome of the last attempt; its error would otherwise stay on display
              // under the newly chosen environment.
              generation.reset();
              setEnvironmentId(id ?? undefined);
            }}
          />
          {canGenerate && !readOnly && chosenId && !web?.current && (
            <Button
              className={`${block}__generate`}
              loading={isGenerating}
              onClick={() => generation.mutate({ environmentId: chosenId, locale: language })}
            >
              {t('testcases.code.sync')}
            </Button>
          )}
        </div>
      )}
      <div className={`${block}__status`} aria-live="polite">
        {generation.isError ? (
          <Alert color="red">{describeApiError(generation.error, language).message}</Alert>
        ) : (
          <GenerationStatus {...code.data} />
        )}
        {code.data.mobileRefreshing && <Alert color="blue">{t('testcases.code.mobileRefreshing')}</Alert>}
      </div>
      {web && <CodeScript platform="web" script={web} />}
      {mobile.map((script) => (
        <CodeScript key={`${script.platform} ${script.version}`} platform={script.platform} script={script} />
      ))}
      {!web && mobile.length === 0 && (
        <Text size="sm" c="dimmed">
          {t('testcases.code.empty')}
        </Text>
      )}
    </div>
  );
}

/** Of interest only as long as there is no script for the test case as it is now. */
function GenerationStatus({ generation, web }: Pick<TestCaseCode, 'generation' | 'web'>) {
  const { t } = useTranslation();
  // A stale web script does not silence the status: with generation at GENERATING the blue alert
  // appears above the old script, and any other state turns it yellow.
  if (!generation || web?.current) return null;
  return (
    <Alert color={generation === 'GENERATING' ? 'blue' : 'yellow'}>
      {t(`testcases.code.status.${generation}`)}
    </Alert>
  );
}
