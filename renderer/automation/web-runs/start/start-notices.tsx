import { Alert, Text } from '@mantine/core';
import { FailureAlert } from '../../../core/controls/states/failure-alert.tsx';
import { useStandingFailure } from '../../../core/data/reading/use-standing-failure.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { ScriptWriting } from './use-script-writing.ts';
import type { WebRunChoice } from './use-web-run-choice.ts';

type Props = { setup: WebRunChoice['setup']; source: ScriptWriting['source']; isComputerReady: boolean };

/** Says what a start does, and why none is possible now. */
export function StartNotices({ setup, source, isComputerReady }: Props) {
  const { t } = useTranslation();
  const failure = useStandingFailure(setup, source);
  return (
    <>
      <Text size="sm">{t('webExecution.startNotice')}</Text>
      {setup.data?.canExecute === false && <Alert color="yellow">{t('webExecution.readOnly')}</Alert>}
      {!isComputerReady && <Alert color="yellow">{t('webExecution.localNotReady')}</Alert>}
      {failure !== null && (
        <FailureAlert
          action={t('common.retry')}
          isBusy={setup.isFetching || source.isFetching}
          onAction={() => {
            void setup.refetch();
            if (source.isError) void source.refetch();
          }}
        >
          {t('webExecution.setupError')}
        </FailureAlert>
      )}
      {setup.data?.automationEnabled === false && (
        <Alert color="yellow">{t('webExecution.featureDisabled')}</Alert>
      )}
    </>
  );
}
