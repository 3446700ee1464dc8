import { Alert, Text } from '@mantine/core';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { refusalOf, statusOf } from '../../core/transport/request-failure.ts';

type Props = { failure: unknown; isCreated: boolean };

/** Says what an attempt to register a project has left: nothing yet, or a project without its logo. */
export function RegistrationFailure({ failure, isCreated }: Props) {
  const { t } = useTranslation();
  if (!failure) return null;
  const notice = noticeOf(failure, isCreated);
  return (
    <>
      {notice && (
        <Alert role="alert" className={notice.className} color="orange">
          {t(notice.key)}
        </Alert>
      )}
      {(isCreated || !notice) && (
        <WorkspaceStateView
          className="vostrel-desktop-project-registration__failure"
          error={failure}
          centered={false}
        />
      )}
      {!isCreated && (
        <Text className="vostrel-desktop-project-registration__retry-hint" size="sm" c="dimmed">
          {t('desktopWorkspace.projectCreateRetry')}
        </Text>
      )}
    </>
  );
}

type Notice = { key: MessageKey; className: string };

function noticeOf(failure: unknown, isCreated: boolean): Notice | undefined {
  if (isCreated) {
    return {
      key: 'desktopWorkspace.logoRetry',
      className: 'vostrel-desktop-project-registration__logo-retry',
    };
  }
  const status = statusOf(failure);
  if (status === 409) {
    return {
      key: 'desktopWorkspace.projectCreateConflict',
      className: 'vostrel-desktop-workspace__project-conflict',
    };
  }
  // A server that doesn't know the platform fields yet refuses the request without naming a field.
  if (status === 400 && refusalOf(failure).messageKey === 'api.error.project.inputInvalid') {
    return {
      key: 'desktopWorkspace.serverUpdateRequired',
      className: 'vostrel-desktop-project-registration__server-version-error',
    };
  }
}
