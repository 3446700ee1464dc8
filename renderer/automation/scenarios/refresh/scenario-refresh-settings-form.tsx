import { Alert, Button, Checkbox, NumberInput, Text } from '@mantine/core';
import { type FormEvent, useId } from 'react';
import { Controller } from 'react-hook-form';
import { FailureAlert } from '../../../core/controls/states/failure-alert.tsx';
import { describeApiError } from '../../../core/errors/describe-api-error.ts';
import { useFieldMessage } from '../../../core/forms/use-field-message.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { type RefreshSettingProps, useRefreshSetting } from './use-refresh-setting.ts';

/** Decides whether a project's scenarios are written anew when their test cases change, and how many a day. */
export function ScenarioRefreshSettingsForm(props: RefreshSettingProps) {
  const { setting, supported, selection } = props;
  const { t, language } = useTranslation();
  const messageOf = useFieldMessage();
  const { form, update, isBlocked, canSave, isStale, savedAs, submit, loadLatest } = useRefreshSetting(props);
  const isFixed = isBlocked || update.isPending;

  function save(event: FormEvent): void {
    event.preventDefault();
    if (canSave && !update.isPending) void submit(event);
  }

  return (
    <form
      id={`scenario-refresh-${useId()}`}
      noValidate
      onSubmit={save}
      className="vostrel-desktop-scenario-refresh__form"
    >
      <Text size="sm" c="dimmed">
        {t('scenarioRefresh.notice')}
      </Text>
      <Text size="sm">
        {t('scenarioRefresh.savedModel', { model: setting.model || t('scenarioRefresh.none') })}
      </Text>
      <Text size="sm">{t('scenarioRefresh.selection', { model: selection.model })}</Text>
      <Controller
        control={form.control}
        name="enabled"
        render={({ field: { value, ...field }, fieldState }) => (
          <Checkbox
            {...field}
            checked={value}
            label={t('scenarioRefresh.enable')}
            disabled={isFixed}
            error={messageOf(fieldState.error)}
          />
        )}
      />
      <Controller
        control={form.control}
        name="dailyLimit"
        render={({ field, fieldState }) => (
          <NumberInput
            {...field}
            label={t('scenarioRefresh.limit')}
            description={t('scenarioRefresh.limitNotice')}
            min={1}
            max={20}
            allowDecimal={false}
            allowNegative={false}
            // A number that the field has corrected could cost money unnoticed.
            clampBehavior="none"
            disabled={isFixed}
            error={messageOf(fieldState.error)}
          />
        )}
      />
      {!supported && <Alert color="orange">{t('scenarioRefresh.unavailable')}</Alert>}
      {isStale && (
        <FailureAlert color="orange" action={t('scenarioRefresh.loadLatest')} onAction={loadLatest}>
          {t('scenarioRefresh.stale')}
        </FailureAlert>
      )}
      {update.error && (
        <Alert color="orange" role="alert">
          {describeApiError(update.error, language).message}
        </Alert>
      )}
      <Button type="submit" variant="default" loading={update.isPending} disabled={!canSave}>
        {t('scenarioRefresh.save')}
      </Button>
      {savedAs !== undefined && (
        <Text size="sm" role="status">
          {t(savedAs ? 'scenarioRefresh.savedOn' : 'scenarioRefresh.savedOff')}
        </Text>
      )}
    </form>
  );
}
