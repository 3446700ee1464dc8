import { Button, Group, Stack, Text } from '@mantine/core';
import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';
import { useReload } from '../../../core/data/reading/use-reload.ts';
import {
  isStaleEnvironment,
  useUpdateWebEnvironment,
} from '../../../core/data/web-runs/use-web-execution-setup.ts';
import { awaitSuccess } from '../../../core/forms/await-success.ts';
import { FormDialog } from '../../../core/forms/form-dialog.tsx';
import { useReportedFlag } from '../../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { EnvironmentConflict } from './environment-conflict.tsx';

type QuestionProps = {
  projectId: string;
  recordId: string;
  environment: WebEnvironment;
  enabled: boolean;
  close: () => void;
  disabled: () => void;
  /** Reads the environment as it is now and closes this. */
  reload: () => Promise<unknown>;
  onBusyChange: (isBusy: boolean) => void;
};
type Props = Omit<QuestionProps, 'environment'> & {
  /** Kept after the dialog has closed, as it fades out with its content. */
  environment: WebEnvironment | null;
  opened: boolean;
  isBusy: boolean;
};

/** Asks before an environment is disabled, which can't be undone. */
export function DisableEnvironmentDialog({ environment, opened, isBusy, ...props }: Props) {
  const { t } = useTranslation();
  return (
    <FormDialog
      opened={opened}
      className="vostrel-web-environment-disable"
      title={t('webExecution.disableEnvironment')}
      onClose={props.close}
      isBusy={isBusy}
    >
      {environment && <Question key={environment.version} {...props} environment={environment} />}
    </FormDialog>
  );
}

function Question({ projectId, recordId, environment, enabled, ...props }: QuestionProps) {
  const { t } = useTranslation();
  const update = useUpdateWebEnvironment(projectId);
  const isConflict = isStaleEnvironment(update.error);
  const { isReloading, reload } = useReload(props.reload);
  useReportedFlag(update.isPending, props.onBusyChange);
  const { id, version, schemaVersion: _, ...config } = environment;
  const disable = async () => {
    const request = { recordId, expectedVersion: version, config, disabled: true };
    if (await awaitSuccess(update.mutateAsync({ environmentId: id, request }))) props.disabled();
  };

  return (
    <Stack gap="sm">
      <Text size="sm" fw={600} style={{ wordBreak: 'break-word' }}>
        {environment.name} · {environment.baseUrl}
      </Text>
      <Text size="sm">{t('webExecution.disableEnvironmentNotice')}</Text>
      {isConflict && <EnvironmentConflict isReloading={isReloading} reload={reload} />}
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
  );
}
