import { Button, Group, Stack, Text } from '@mantine/core';
import { isAxiosError } from 'axios';
import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';
import { FailureAlert } from '../../../core/controls/failure-alert.tsx';
import { useUpdateWebEnvironment } from '../../../core/data/web-runs/use-web-execution-setup.ts';
import { FormDialog } from '../../../core/forms/form-dialog.tsx';
import { hasSucceeded } from '../../../core/forms/has-succeeded.ts';
import { useReportedFlag } from '../../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';

type Props = {
  projectId: string;
  recordId: string;
  environment: WebEnvironment;
  enabled: boolean;
  close: () => void;
  disabled: () => void;
  reload: () => void;
  onBusyChange: (isBusy: boolean) => void;
};

/** Takes an environment out of new runs, after a question: there is no way back. */
export function DisableEnvironmentDialog({ projectId, recordId, environment, enabled, ...props }: Props) {
  const { t } = useTranslation();
  const update = useUpdateWebEnvironment(projectId);
  const isConflict = isAxiosError(update.error) && update.error.response?.status === 409;
  useReportedFlag(update.isPending, props.onBusyChange);
  const { id, version, schemaVersion: _, ...config } = environment;
  const disable = async () => {
    const request = { recordId, expectedVersion: version, config, disabled: true };
    if (await hasSucceeded(update.mutateAsync({ environmentId: id, request }))) props.disabled();
  };

  return (
    <FormDialog
      opened
      className="vostrel-web-environment-disable"
      title={t('webExecution.disableEnvironment')}
      onClose={props.close}
      isBusy={update.isPending}
    >
      <Stack gap="sm">
        <Text size="sm" fw={600} style={{ wordBreak: 'break-word' }}>
          {environment.name} · {environment.baseUrl}
        </Text>
        <Text size="sm">{t('webExecution.disableEnvironmentNotice')}</Text>
        {isConflict && (
          <FailureAlert color="yellow" action={t('webExecution.reloadEnvironment')} onAction={props.reload}>
            {t('webExecution.environmentConflict')}
          </FailureAlert>
        )}
        <Group justify="flex-end" gap="xs">
          <Button variant="default" data-autofocus disabled={update.isPending} onClick={props.close}>
            {t('common.cancel')}
          </Button>
          <Button
            color="red"
            loading={update.isPending}
            disabled={!enabled || isConflict}
            onClick={() => void disable()}
          >
            {t('webExecution.disableEnvironment')}
          </Button>
        </Group>
      </Stack>
    </FormDialog>
  );
}
