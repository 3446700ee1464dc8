import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  WebCredentialError,
  type WebCredentialErrorKey,
  type WebCredentialReply,
  type WebCredentialRequestScope,
  type WebCredentialValues,
} from '../../../../shared/contracts/web-runs/web-credentials.ts';
import { invalidate } from '../../../core/data/cached-views.ts';
import { webCredentialPort } from '../../../core/data/web-runs/web-credential-port.ts';
import { webExecutionKeys } from '../../../core/data/web-runs/web-run-keys.ts';
import { useReportedFlag } from '../../../core/forms/use-reported-flag.ts';
import type { CredentialField, CredentialsPanelProps } from './credentials-panel-props.ts';

type Known = {
  /** Present once this computer has told whose logins it stores; without it nothing can be changed. */
  scope?: WebCredentialRequestScope | undefined;
  fields: CredentialField[];
  /** While there is one, it is unknown what is stored. */
  errorKey?: WebCredentialErrorKey;
};
type Write = (scope: WebCredentialRequestScope) => Promise<WebCredentialReply>;

/** The test login of one environment. The page learns which of its values are stored, never the values. */
export function useWebCredentials({
  projectId,
  recordId,
  environment,
  enabled,
  ...report
}: CredentialsPanelProps) {
  const client = useQueryClient();
  const [known, setKnown] = useState<Known>({ fields: [] });
  const [isBusy, setIsBusy] = useState(false);
  const [attempt, setAttempt] = useState(0);
  const reading = useRef<AbortSignal>(null);
  const isWriting = useRef(false);
  useReportedFlag(isBusy, report.onBusyChange);

  const learn = useEffectEvent((news: Known) => {
    setKnown(news);
    report.onFieldsChange(news.scope && news.fields);
  });
  const explain = (error: unknown) => {
    const errorKey = error instanceof WebCredentialError ? error.messageKey : 'webCredentials.failed';
    // Somebody else has changed the environment. The user has to see it as it is now before a login is stored for it.
    if (errorKey === 'webCredentials.invalid') void invalidate(client, webExecutionKeys.project(projectId));
    return errorKey;
  };
  const { id: environmentId, version: expectedEnvironmentVersion } = environment;
  const knownScope = useEffectEvent(() => {
    const { scope } = known;
    const isSame =
      scope?.environmentId === environmentId &&
      scope.expectedEnvironmentVersion === expectedEnvironmentVersion &&
      scope.recordId === recordId;
    return isSame ? scope : undefined;
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt reads again.
  useEffect(() => {
    const turn = new AbortController();
    reading.current = turn.signal;
    const read = async () => {
      try {
        const identity = await webCredentialPort.identity();
        const scope = { ...identity, projectId, recordId, environmentId, expectedEnvironmentVersion };
        if (turn.signal.aborted) return;
        const fields = fieldsOf(await webCredentialPort.list(scope));
        if (!turn.signal.aborted) learn({ scope, fields });
      } catch (error) {
        if (!turn.signal.aborted) learn({ scope: knownScope(), fields: [], errorKey: explain(error) });
      }
    };
    // A panel that was only disabled for a moment must not say that there is no login.
    if (!knownScope()) learn({ fields: [] });
    if (enabled) void read();
    return () => turn.abort();
  }, [enabled, projectId, recordId, environmentId, expectedEnvironmentVersion, attempt]);

  const canWrite = enabled && known.scope !== undefined && !isBusy;

  /** Answers whether the change was made. It can be tried again, as the same change twice does no harm. */
  async function write(change: Write): Promise<boolean> {
    const { scope, fields } = known;
    const turn = reading.current;
    if (!canWrite || !scope || isWriting.current) return false;
    isWriting.current = true;
    setIsBusy(true);
    setKnown({ scope, fields });
    try {
      const stored = fieldsOf(await change(scope));
      if (turn?.aborted) return false;
      setKnown({ scope, fields: stored });
      report.onFieldsChange(stored);
      return true;
    } catch (error) {
      if (turn?.aborted) return false;
      setKnown({ scope, fields: [], errorKey: explain(error) });
      report.onFieldsChange([]);
      return false;
    } finally {
      isWriting.current = false;
      setIsBusy(false);
    }
  }

  return {
    isLoaded: known.scope !== undefined && known.errorKey === undefined,
    hasLogin: known.fields.length > 0,
    errorKey: known.errorKey,
    isBusy,
    canWrite,
    save: (values: WebCredentialValues) => write((scope) => webCredentialPort.register({ scope, values })),
    remove: () => write(webCredentialPort.remove),
    retry: () => setAttempt((count) => count + 1),
  };
}

export type WebCredentialsState = ReturnType<typeof useWebCredentials>;

function fieldsOf(reply: WebCredentialReply): CredentialField[] {
  if (!reply.ok) throw new WebCredentialError(reply.messageKey);
  return reply.fields;
}
