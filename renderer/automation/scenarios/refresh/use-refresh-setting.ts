import { useState } from 'react';
import {
  type RefreshSetting,
  RefreshSettingForm,
} from '../../../core/data/scenario-authoring/refresh-records.ts';
import { useScenarioRefreshMutations } from '../../../core/data/scenario-authoring/use-scenario-refresh.ts';
import { schemaResolver } from '../../../core/forms/schema-resolver.ts';
import { useKeptForm } from '../../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { completeSelection, type RefreshSelection } from './refresh-selection.ts';

export type RefreshSettingProps = {
  projectId: string;
  setting: RefreshSetting;
  /** The setting could not be read again, and may have changed. */
  blockedByError: boolean;
  disabled: boolean;
  /** Whether scenarios can be written for the project at all. */
  supported: boolean;
  selection: RefreshSelection;
};

const valuesOf = ({ enabled, dailyLimit }: RefreshSetting): RefreshSettingForm => ({ enabled, dailyLimit });

/** Turns refreshes on and off, unless somebody else has done so meanwhile. */
export function useRefreshSetting(props: RefreshSettingProps) {
  const { projectId, setting, supported, selection } = props;
  const { language } = useTranslation();
  const { update } = useScenarioRefreshMutations(projectId);
  const [revision, setRevision] = useState(setting.revision);
  const [savedAs, setSavedAs] = useState<boolean>();
  const { form } = useKeptForm<RefreshSettingForm, RefreshSettingForm>({
    name: `scenario-refresh ${projectId}`,
    resolver: schemaResolver(RefreshSettingForm),
    initial: valuesOf(setting),
  });
  const { handleSubmit, reset, setError, watch } = form;
  const isCurrent = revision === setting.revision;
  const isBlocked = props.disabled || props.blockedByError;

  function startFrom(latest: RefreshSetting): void {
    setRevision(latest.revision);
    reset(valuesOf(latest));
  }

  async function save(values: RefreshSettingForm): Promise<void> {
    const { model, mappingRef, locale } = setting;
    const choice = values.enabled ? supported && completeSelection(selection) : { model, mappingRef, locale };
    if (!choice) {
      setError('enabled', { message: 'scenarioRefresh.selectionRequired' }, { shouldFocus: true });
      return;
    }
    const change = { expectedRevision: revision, ...values, locale: language, ...choice };
    const saved = await update.mutateAsync(change).catch(() => undefined);
    if (!saved) return;
    startFrom(saved);
    setSavedAs(saved.enabled);
  }

  return {
    form,
    update,
    isBlocked,
    canSave: isCurrent && !isBlocked,
    isStale: !isCurrent && !update.isPending,
    /** Whether the last save turned refreshes on; absent once another choice is made. */
    savedAs: savedAs === watch('enabled') ? savedAs : undefined,
    submit: handleSubmit(save),
    loadLatest: () => {
      startFrom(setting);
      setSavedAs(undefined);
      update.reset();
    },
  };
}
