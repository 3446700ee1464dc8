import { Button, Group, Select, Stack, Text, Textarea, TextInput } from '@mantine/core';
import { isAxiosError } from 'axios';
import { useEffect, useRef } from 'react';
import { Controller, useForm } from 'react-hook-form';
import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';
import { useReload } from '../../../core/data/reading/use-reload.ts';
import {
  useCreateWebEnvironment,
  useUpdateWebEnvironment,
} from '../../../core/data/web-runs/use-web-execution-setup.ts';
import { fieldClasses, selectClasses } from '../../../core/forms/field-classes.ts';
import { schemaResolver } from '../../../core/forms/schema-resolver.ts';
import { useLeaveForms, useUnsavedWork } from '../../../core/forms/unsaved-work.tsx';
import { useReportedFlag } from '../../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { EnvironmentConflict } from './environment-conflict.tsx';
import { environmentConfigOf, environmentFieldsOf, WebEnvironmentFormSchema } from './environment-fields.ts';

type Props = {
  projectId: string;
  recordId: string;
  /** The environment to change; without one a new one is registered. */
  initial?: WebEnvironment | undefined;
  enabled: boolean;
  done: (environmentId: string) => void;
  cancel: () => void;
  /** Reads the environment as it is now and closes this. */
  reload: () => Promise<unknown>;
  onBusyChange: (isBusy: boolean) => void;
};

export function WebEnvironmentForm({ projectId, recordId, initial, enabled, ...report }: Props) {
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const creation = useCreateWebEnvironment(projectId);
  const update = useUpdateWebEnvironment(projectId);
  const isSubmitting = useRef(false);
  // Kept for repeated presses: a reply that was lost must not make a second environment.
  const newId = useRef(crypto.randomUUID());
  const { register, control, handleSubmit, setFocus, formState } = useForm({
    resolver: schemaResolver(WebEnvironmentFormSchema),
    defaultValues: environmentFieldsOf(initial),
  });
  const { errors, isDirty } = formState;
  useEffect(() => setFocus('name'), [setFocus]);
  const isBusy = creation.isPending || update.isPending;
  const isConflict = isAxiosError(update.error) && update.error.response?.status === 409;
  const isDisabled = !enabled || isBusy || isConflict;
  const { isReloading, reload } = useReload(report.reload);
  useReportedFlag(isBusy, report.onBusyChange);
  useUnsavedWork(isDirty);

  const submit = handleSubmit(async (fields) => {
    if (isDisabled || isSubmitting.current) return;
    isSubmitting.current = true;
    const config = environmentConfigOf(fields);
    try {
      if (initial) {
        const request = { recordId, expectedVersion: initial.version, config, disabled: false };
        const { environment } = await update.mutateAsync({ environmentId: initial.id, request });
        report.done(environment.id);
      } else {
        const { id } = await creation.mutateAsync({ recordId, id: newId.current, config });
        report.done(id);
      }
    } catch {
      // The mutation has shown its failure; what was typed stays.
    } finally {
      isSubmitting.current = false;
    }
  });

  return (
    <form noValidate className="vostrel-web-environment-form" onSubmit={submit}>
      <Stack gap="sm">
        {isConflict && <EnvironmentConflict isReloading={isReloading} reload={reload} />}
        <Text size="sm">
          {t(initial ? 'webExecution.editEnvironmentNotice' : 'webExecution.environmentNotice')}
        </Text>
        <TextInput
          {...register('name')}
          label={t('webExecution.environmentName')}
          classNames={fieldClasses('vostrel-web-execution-form__name')}
          required
          disabled={isDisabled}
          error={errors.name && t('webExecution.required')}
        />
        <Controller
          name="kind"
          control={control}
          render={({ field }) => (
            <Select
              {...field}
              label={t('webExecution.environmentKind')}
              classNames={selectClasses('vostrel-web-execution-form__kind')}
              required
              allowDeselect={false}
              disabled={isDisabled}
              data={[
                { value: 'DEVELOPMENT', label: t('webExecution.development') },
                { value: 'STAGING', label: t('webExecution.staging') },
              ]}
            />
          )}
        />
        <TextInput
          {...register('baseUrl')}
          label={t('webExecution.baseOrigin')}
          classNames={fieldClasses('vostrel-web-execution-form__base-origin')}
          description={t('webExecution.originNotice')}
          required
          spellCheck={false}
          disabled={isDisabled}
          error={errors.baseUrl && t('webExecution.invalidOrigin')}
        />
        <Textarea
          {...register('origins')}
          label={t('webExecution.additionalOrigins')}
          classNames={fieldClasses('vostrel-web-execution-form__origins')}
          autosize
          minRows={2}
          spellCheck={false}
          disabled={isDisabled}
        />
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isBusy} onClick={() => leaveForm(report.cancel)}>
            {t('common.cancel')}
          </Button>
          <Button type="submit" loading={isBusy} disabled={!enabled || isConflict}>
            {t(initial ? 'webExecution.saveEnvironment' : 'webExecution.registerEnvironment')}
          </Button>
        </Group>
      </Stack>
    </form>
  );
}
