import { notifications } from '@mantine/notifications';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import type { ProjectPermission } from '../../core/data/projects/project-permission.ts';
import { isDeletedHere } from '../../core/data/projects/projects.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { statusOf } from '../../core/transport/request-failure.ts';
import type { ProjectList } from './use-project-list.ts';

type Options = {
  projectId: string;
  list: ProjectList;
  access: ProjectPermission;
  /** False while the list cannot be trusted or the user is registering a project. */
  isWatching: boolean;
  /** Called with the project to go on with; empty when there is none. */
  onReplace: (projectId: string) => void;
};

/** The project is gone, or no longer open to this user. */
const isRefused = (failure: unknown) => [403, 404].includes(statusOf(failure) ?? 0);

/** Leads to another project when the current one is gone or refused, and to the first when there is none. */
export function useValidProject({ projectId, list, access, isWatching, onReplace }: Options): void {
  const { t } = useTranslation();
  const client = useQueryClient();
  const isUnlisted = isWatching && list.projects !== undefined && !list.isListed(projectId);
  const otherId = list.projects?.find(({ id }) => id !== projectId)?.id ?? '';
  const startId = isUnlisted && !projectId ? otherId : '';
  const lostId = isUnlisted ? projectId : '';
  const refusedId = isWatching && isRefused(access.project.error) ? projectId : '';

  const replace = useEffectEvent(() => onReplace(otherId));
  const replaceLost = useEffectEvent(() => {
    const title = access.project.data?.title;
    if (title && !isDeletedHere(client, projectId)) {
      const message = t('projectAccess.notFound.title');
      // Stays until it is closed: the user may have been away, and has to learn why another project is open.
      notifications.show({ title, message, color: 'yellow', autoClose: false });
    }
    replace();
  });
  const hide = useEffectEvent(() => {
    list.hide(projectId);
    replaceLost();
    void list.refetch();
  });

  useEffect(() => {
    if (startId) replace();
  }, [startId]);

  useEffect(() => {
    if (!lostId) return undefined;
    // A poll from before the project was registered may have answered last, so the list is read once more.
    let isCurrent = true;
    void list.refetch().then(({ data, isSuccess }) => {
      if (isCurrent && isSuccess && !data.some(({ id }) => id === lostId)) replaceLost();
    });
    return () => {
      isCurrent = false;
    };
  }, [lostId, list.refetch]);

  useEffect(() => {
    if (refusedId) hide();
  }, [refusedId]);
}
