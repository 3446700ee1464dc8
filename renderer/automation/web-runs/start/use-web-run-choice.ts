import { useState } from 'react';
import { useWebExecutionSetup } from '../../../core/data/web-runs/use-web-execution-setup.ts';
import type { CredentialField } from '../logins/credentials-panel-props.ts';

const newest = { scriptId: '', beforeVersion: undefined as number | undefined };

/** What the user is about to run: an environment and one of its scripts. */
export function useWebRunChoice(projectId: string, recordId: string) {
  const [choice, setChoice] = useState({ environmentId: '', ...newest });
  const [stored, setStored] = useState({ key: '', fields: undefined as CredentialField[] | undefined });
  const { environmentId, scriptId, beforeVersion } = choice;
  const setup = useWebExecutionSetup(projectId, { recordId, environmentId, beforeVersion }, true);
  const { environments = [], scripts = [] } = setup.data ?? {};
  const environment = environments.find(({ id }) => id === environmentId);
  const offered = scripts.filter((script) => script.environmentId === environmentId);
  const script = offered.find(({ id }) => id === scriptId);
  const credentialKey = [projectId, recordId, environmentId, environment?.version].join(':');
  const knownFields = stored.key === credentialKey ? stored.fields : undefined;
  const fields = knownFields ?? [];
  const hasCredentials = (script?.definition.steps ?? []).every(
    (step) => step.action !== 'fill' || step.value.kind !== 'credential' || fields.includes(step.value.field),
  );
  const chooseEnvironment = (id: string) => setChoice({ environmentId: id, ...newest });
  const chooseScript = (id: string) => setChoice((now) => ({ ...now, scriptId: id }));

  /** Preselects the environment, and with `withScript` also the newest valid script. */
  function chooseUsual(withScript: boolean): void {
    if (!setup.data || setup.isPlaceholderData || setup.isError || scriptId !== '') return;
    const current = scripts.filter((script) => script.current);
    if (environmentId === '') {
      const only = environments.length === 1 ? environments[0]?.id : undefined;
      const found = current[0]?.environmentId ?? only;
      if (found) chooseEnvironment(found);
    } else if (withScript && beforeVersion === undefined) {
      const found = current.find((script) => script.environmentId === environmentId);
      if (found) chooseScript(found.id);
    }
  }

  return {
    ...{ setup, environments, environment, offered, script, beforeVersion },
    ...{ credentialKey, knownFields, fields, hasCredentials, chooseEnvironment, chooseScript, chooseUsual },
    showScriptsBefore: (version: number | undefined) =>
      setChoice({ environmentId, scriptId: '', beforeVersion: version }),
    noteCredentials: (next: CredentialField[] | undefined) => setStored({ key: credentialKey, fields: next }),
  };
}

export type WebRunChoice = ReturnType<typeof useWebRunChoice>;
