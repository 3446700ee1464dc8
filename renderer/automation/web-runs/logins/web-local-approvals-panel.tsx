import { Button, Card, Text, Title } from '@mantine/core';
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useRef } from 'react';
import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';
import type { WebLocalApproval } from '../../../../shared/contracts/web-runs/web-local-approvals.ts';
import { useNextRow } from '../../../core/controls/focus/use-next-row.ts';
import { FailureAlert } from '../../../core/controls/states/failure-alert.tsx';
import { invalidate } from '../../../core/data/cached-views.ts';
import {
  useRevokeWebLocalApproval,
  useWebLocalApprovals,
  WEB_LOCAL_APPROVALS_KEY,
} from '../../../core/data/web-runs/use-web-local-approvals.ts';
import {
  WebLocalApprovalError,
  webLocalApprovalPort,
} from '../../../core/data/web-runs/web-local-approval-port.ts';
import { useReportedFlag } from '../../../core/forms/use-reported-flag.ts';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import './logins.css';

type Props = {
  projectId: string;
  recordId: string;
  environment: WebEnvironment;
  enabled: boolean;
  /** Approvals can be neither read nor changed now. */
  busy?: boolean;
  onBusyChange: (isBusy: boolean) => void;
};

/** Lists the local addresses that runs in this environment may reach, and revokes them. */
export function WebLocalApprovalsPanel({ enabled, busy = false, onBusyChange, ...place }: Props) {
  const { t } = useTranslation();
  const approvals = useApprovals(place, enabled, busy);
  const { failure, revoke, entries } = approvals;
  useReportedFlag(revoke.isPending, onBusyChange);
  const panel = useRef<HTMLElement>(null);
  const rowProps = useNextRow(entries?.map(({ origin }) => origin) ?? noOrigins, () =>
    panel.current?.focus(),
  );
  return (
    <section
      ref={panel}
      tabIndex={-1}
      aria-label={t('webLocalApproval.title')}
      className="vostrel-web-local-approval"
    >
      <Title order={4} size="h6">
        {t('webLocalApproval.title')}
      </Title>
      <Text size="sm" c="dimmed" className="vostrel-web-local-approval__notice">
        {t('webLocalApproval.notice')}
      </Text>
      {(!enabled || busy) && <Text size="sm">{t('webLocalApproval.busy')}</Text>}
      {enabled && failure && (
        <FailureAlert
          className="vostrel-web-local-approval__error"
          action={t('common.retry')}
          isBusy={busy || revoke.isPending || approvals.isReading}
          onAction={approvals.retry}
        >
          {t(failure instanceof WebLocalApprovalError ? failure.messageKey : 'webLocalApproval.failed')}
        </FailureAlert>
      )}
      {enabled && !failure && !entries && approvals.isReading && (
        <Text size="sm">{t('webLocalApproval.loading')}</Text>
      )}
      {enabled && !failure && entries?.length === 0 && <Text size="sm">{t('webLocalApproval.empty')}</Text>}
      {enabled && !failure && entries && entries.length > 0 && (
        <ul className="vostrel-web-local-approval__list">
          {entries.map((approval) => (
            <Approval
              key={approval.origin}
              approval={approval}
              row={rowProps(approval.origin)}
              disabled={busy || revoke.isPending || approvals.isReading}
              onRevoke={() => revoke.mutate(approval.origin)}
            />
          ))}
        </ul>
      )}
    </section>
  );
}

const noOrigins: string[] = [];

type Place = Pick<Props, 'projectId' | 'recordId' | 'environment'>;

function useApprovals({ projectId, recordId, environment }: Place, enabled: boolean, busy: boolean) {
  const client = useQueryClient();
  const { id: environmentId, version: expectedEnvironmentVersion } = environment;
  const place = { projectId, recordId, environmentId, expectedEnvironmentVersion };
  const identity = useQuery({
    queryKey: ['native-web-local-approval-identity', ...Object.values(place)],
    queryFn: webLocalApprovalPort.identity,
    enabled: enabled && !busy,
    networkMode: 'always',
    retry: false,
    staleTime: 0,
    gcTime: 0,
  });
  const scope = enabled && identity.data && !identity.isFetching ? { ...identity.data, ...place } : undefined;
  const list = useWebLocalApprovals(scope, enabled && !busy);
  const revoke = useRevokeWebLocalApproval(scope);
  return {
    entries: list.data,
    revoke,
    failure: identity.error ?? list.error ?? revoke.error,
    isReading: identity.isFetching || list.isFetching,
    retry: () => {
      revoke.reset();
      void identity.refetch().then(() => invalidate(client, WEB_LOCAL_APPROVALS_KEY));
    },
  };
}

type ApprovalProps = {
  row: ReturnType<ReturnType<typeof useNextRow>>;
  approval: WebLocalApproval;
  disabled: boolean;
  onRevoke: () => void;
};

function Approval({ row, approval, disabled, onRevoke }: ApprovalProps) {
  const { t, language } = useTranslation();
  return (
    <Card {...row} component="li" withBorder padding="sm" className="vostrel-web-local-approval__entry">
      <Text size="sm" fw={600}>
        {approval.origin}
      </Text>
      {approval.addresses.map((address) => (
        <Text key={address} size="sm">
          {address}
        </Text>
      ))}
      <Text size="xs" c="dimmed">
        {t('webLocalApproval.approvedAt')} {formatMoment(language, approval.approvedAt)}
      </Text>
      <Button
        variant="default"
        size="xs"
        mt="xs"
        w="fit-content"
        aria-label={`${t('webLocalApproval.revoke')}: ${approval.origin}`}
        disabled={disabled}
        onClick={onRevoke}
      >
        {t('webLocalApproval.revoke')}
      </Button>
    </Card>
  );
}
