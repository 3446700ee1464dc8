/*
 * Lets the user pick one of the project's model profiles for a generation run. The query result
 * passes through here in three states: a skeleton while it is pending, the select once it has
 * settled, and below the select a retry after a failure or a note when no profile can be used.
 */
import { Alert, Skeleton, Stack } from '@mantine/core';
import { FailureAlert } from '../../core/controls/states/failure-alert.tsx';
import type { useAiTestCaseProfiles } from '../../core/data/ai-cases/ai-profiles.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { AiModelSelect } from './ai-model-select.tsx';
import { generationSelectClasses } from './generation-classes.ts';

type Props = {
  query: ReturnType<typeof useAiTestCaseProfiles>;
  /**
   * Empty when nothing is chosen; the select itself works with null, so the two are converted in
   * both directions below.
   */
  value: string;
  onChange: (profileId: string) => void;
  disabled: boolean;
  error?: string;
};

export function ModelField({ query, value, onChange, disabled, error }: Props) {
  const { t } = useTranslation();
  const profiles = query.data?.profiles ?? [];
  if (query.isPending && !query.isError) {
    return (
      <Stack gap={6} aria-busy aria-label={t('aiModelSelect.loading')}>
        <Skeleton height={16} width="30%" />
        <Skeleton height={14} width="60%" />
        <Skeleton height={36} />
      </Stack>
    );
  }
  // A profile without a name is listed by its model. The closing note also covers an empty list,
  // because every() is true for no profiles at all.
  return (
    <>
      <AiModelSelect
        label={t('appDiscovery.ui.model')}
        description={t('testcases.ai.profileHelp')}
        placeholder={t('testcases.ai.profilePlaceholder')}
        classNames={generationSelectClasses}
        data={profiles.map(({ id, name, model, provider, disabled }) => ({
          value: id,
          label: name || model,
          provider,
          disabled,
        }))}
        value={value || null}
        onChange={(profileId) => onChange(profileId ?? '')}
        disabled={disabled || query.isError || profiles.length === 0}
        error={error}
      />
      {query.isError && (
        <FailureAlert
          action={t('common.retry')}
          onAction={() => void query.refetch()}
          isBusy={query.isFetching}
        >
          {t('testcases.ai.profilesLoadError')}
        </FailureAlert>
      )}
      {!query.isError && profiles.every((profile) => profile.disabled) && (
        <Alert color="gray">{t('testcases.ai.modelsEmpty')}</Alert>
      )}
    </>
  );
}
