import { Alert, Button, Text } from '@mantine/core';
import {
  isCredentialStartFailure,
  onThisComputer,
  webStartFailureMessageKey,
} from '../../../core/data/web-runs/web-start-failure.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';

type Props = { code: string; className: string; openCredentials?: (() => void) | undefined };

/** Says why a web test did not start, and leads to the login where that may help. */
export function WebRunStartFailureNotice({ code, className, openCredentials }: Props) {
  const { t } = useTranslation();
  return (
    <Alert color="yellow" role="alert" className={className}>
      <div className={`${className}__body`}>
        <Text size="sm" className={`${className}__message`}>
          {t(onThisComputer(webStartFailureMessageKey(code)))}
        </Text>
        {openCredentials && isCredentialStartFailure(code) && (
          <Button
            variant="default"
            size="xs"
            mt="xs"
            className={`${className}__credentials`}
            onClick={openCredentials}
          >
            {t('webExecution.startFailure.openCredentials')}
          </Button>
        )}
      </div>
    </Alert>
  );
}
