import { Button, Group, Select, Stack, Text, Textarea, TextInput } from '@mantine/core';
import { useEffect, useRef } from 'react';
import { Controller } from 'react-hook-form';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type {
  WebEnvironment,
  WebEnvironmentConfig,
} from '../../../../shared/contracts/web-runs/web-environment.ts';
import { useReload } from '../../../core/data/reading/use-reload.ts';
import {
  isStaleEnvironment,
  useCreateWebEnvironment,
  useUpdateWebEnvironment,
} from '../../../core/data/web-runs/use-web-execution-setup.ts';
import { fieldClasses, selectClasses } from '../../../core/forms/field-classes.ts';
import { FieldConflicts } from '../../../core/forms/field-conflicts.tsx';
import { schemaResolver } from '../../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../../core/forms/submit-button.tsx';
import { useLeaveForms } from '../../../core/forms/unsaved-work.tsx';
import { useKeptForm } from '../../../core/forms/use-kept-form.ts';
import { useReportedFlag } from '../../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { EnvironmentConflict } from './environment-conflict.tsx';
import {
  environmentConfigOf,
  environmentFieldsOf,
  type WebEnvironmentFields,
  WebEnvironmentFormSchema,
} from './environment-fields.ts';

type Props = {
  projectId: string;
  recordId: string;
  /** The environment to change, as it is now; without one a new one is registered. */
  environment?: WebEnvironment | undefined;
  /** The user may change environments, whether or not he can do so at this moment. */
  isAllowed: boolean;
  enabled: boolean;
  done: (environmentId: string) => void;
  cancel: () => void;
  /** Reads the environment as it is now. What was typed stays. */
  reload: () => Promise<unknown>;
  onBusyChange: (isBusy: boolean) => void;
};

const kinds = { DEVELOPMENT: 'webExecution.development', STAGING: 'webExecution.staging' } as const;
const isKind = (value: unknown): value is keyof typeof kinds => Object.hasOwn(kinds, String(value));

const labels = {
  name: 'webExecution.environmentName',
  kind: 'webExecution.environmentKind',
  baseUrl: 'webExecution.baseOrigin',
  origins: 'webExecution.additionalOrigins',
} as const satisfies Record<keyof WebEnvironmentFields, MessageKey>;

export function WebEnvironmentForm({ projectId, recordId, environment, ...props }: Props) {
  const { isAllowed, enabled, ...report } = props;
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const creation = useCreateWebEnvironment(projectId);
  const update = useUpdateWebEnvironment(projectId);
  const isSubmitting = useRef(false);
  // Kept for repeated presses: a reply that was lost must not make a second environment.
  const newId = useRef(crypto.randomUUID());
  const stored = environmentFieldsOf(environment);
  const { form, record } = useKeptForm({
    name: `web environment ${environment?.id ?? `of ${recordId}`}`,
    resolver: schemaResolver(WebEnvironmentFormSchema),
    stored,
  });
  const { register, control, handleSubmit, setFocus, formState } = form;
  const { errors } = formState;
  useEffect(() => setFocus('name'), [setFocus]);
  const isBusy = creation.isPending || update.isPending;
  // Runs rely on each version, so a change is never sent again before the user has seen what he would write over.
  const isConflict =
    isStaleEnvironment(update.error) && update.variables?.request.expectedVersion === environment?.version;
  const { isReloading, reload } = useReload(report.reload);
  useReportedFlag(isBusy, report.onBusyChange);

  const submit = handleSubmit(async (fields) => {
    if (!enabled || isConflict || isSubmitting.current) return;
    isSubmitting.current = true;
    let id = '';
    const isStored = await record.save(fields, async () => {
      const saved = await send(environmentConfigOf(fields));
      id = saved.id;
      return environmentFieldsOf(saved);
    });
    isSubmitting.current = false;
    if (isStored) report.done(id);
  });

  async function send(config: WebEnvironmentConfig): Promise<WebEnvironment> {
    if (!environment) {
      return creation.mutateAsync({ recordId, id: newId.current, config }).catch((error: unknown) => {
        // A first request may have been stored without a reply, with what was typed then.
        if (isStaleEnvironment(error)) newId.current = crypto.randomUUID();
        throw error;
      });
    }
    const { id: environmentId, version: expectedVersion } = environment;
    const request = { recordId, expectedVersion, config, disabled: false };
    return (await update.mutateAsync({ environmentId, request })).environment;
  }

  return (
    <form noValidate className="vostrel-web-environment-form" onSubmit={submit}>
      <Stack gap="sm">
        {isConflict && <EnvironmentConflict isReloading={isReloading} reload={reload} />}
        <Text size="sm">
          {t(environment ? 'webExecution.editEnvironmentNotice' : 'webExecution.environmentNotice')}
        </Text>
        <TextInput
          {...register('name')}
          label={t('webExecution.environmentName')}
          classNames={fieldClasses('vostrel-web-execution-form__name')}
          required
          disabled={!isAllowed}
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
              disabled={!isAllowed}
              data={Object.entries(kinds).map(([value, key]) => ({ value, label: t(key) }))}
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
          disabled={!isAllowed}
          error={errors.baseUrl && t('webExecution.invalidOrigin')}
        />
        <Textarea
          {...register('origins')}
          label={t('webExecution.additionalOrigins')}
          classNames={fieldClasses('vostrel-web-execution-form__origins')}
          autosize
          minRows={2}
          spellCheck={false}
          disabled={!isAllowed}
          error={errors.origins && t('webExecution.invalidOrigin')}
        />
        <FieldConflicts
          record={record}
          labelOf={(field) => t(labels[field])}
          textOf={(value) => (isKind(value) ? t(kinds[value]) : String(value))}
        />
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isBusy} onClick={() => leaveForm(report.cancel)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={isBusy} disabled={!enabled || isConflict}>
            {t(environment ? 'webExecution.saveEnvironment' : 'webExecution.registerEnvironment')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
