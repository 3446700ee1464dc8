import { ActionIcon, Loader, Tooltip } from '@mantine/core';
import { IconRefreshAlert } from '@tabler/icons-react';
import { useIsFetching } from '@tanstack/react-query';
import { desktopQueryKeys } from '../../core/data/query-keys.ts';
import { describeApiError } from '../../core/errors/describe-api-error.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useShell } from '../place/use-shell.ts';

/** Tells whether the list is being read or may be outdated. Its height never changes, so that nothing moves. */
export function RailStatus() {
  const { t, language } = useTranslation();
  const { scope, list, isOnline } = useShell();
  const isFetching = useIsFetching({ queryKey: desktopQueryKeys.projectNavigation(scope) }) > 0;
  const part = list.projects?.length ? 'fetching' : 'loading';

  if (list.error && list.projects) {
    const label = `${t('desktopWorkspace.retry')} · ${describeApiError(list.error, language).message}`;
    return (
      <div className="vostrel-desktop-project-navigation__status">
        <Tooltip label={label} position="right">
          <ActionIcon
            variant="subtle"
            color="red"
            aria-label={label}
            disabled={!isOnline}
            onClick={() => void list.refetch()}
          >
            <IconRefreshAlert size={18} aria-hidden />
          </ActionIcon>
        </Tooltip>
      </div>
    );
  }
  return (
    <div className="vostrel-desktop-project-navigation__status">
      {isFetching && (
        <div className={`vostrel-desktop-project-navigation__${part}`}>
          <Loader className="vostrel-desktop-project-navigation__loader" size={14} />
        </div>
      )}
    </div>
  );
}
