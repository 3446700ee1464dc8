import { Alert, Button, Text } from '@mantine/core';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { getNativeWebRunPort } from '../../../core/native-ports/native-web-run-port.ts';
import type { RunChoice } from './use-run-choice.ts';

type Props = { setup: RunChoice['setup']; isComputerReady: boolean };

/** Says what a start does, and each reason why there can be none now. */
export function StartNotices({ setup, isComputerReady }: Props) {
  const { t } = useTranslation();
  const hasPort = getNativeWebRunPort() !== null;
  return (
    <>
      <Text size="sm">{t('webExecution.startNotice')}</Text>
      {!hasPort && <Alert color="yellow">{t('webExecution.desktopRequired')}</Alert>}
      {setup.data?.canExecute === false && <Alert color="yellow">{t('webExecution.readOnly')}</Alert>}
      {hasPort && !isComputerReady && <Alert color="yellow">{t('webExecution.localNotReady')}</Alert>}
      {setup.isError && (
        <Alert color="red">
          <Text size="sm">{t('webExecution.setupError')}</Text>
          <Button variant="default" size="xs" mt="xs" onClick={() => void setup.refetch()}>
            {t('common.retry')}
          </Button>
        </Alert>
      )}
      {setup.data?.automationEnabled === false && (
        <Alert color="yellow">{t('webExecution.featureDisabled')}</Alert>
      )}
    </>
  );
}
