import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo, useState } from 'react';
import { projectKeys } from '../../core/data/projects/project-keys.ts';
import { useDesktopProjectNavigation } from '../../core/data/projects/project-navigation.ts';

/** The projects of the rail. One that the service has refused stays hidden until it has disappeared from the list. */
export function useProjectList(isEnabled: boolean) {
  const query = useDesktopProjectNavigation(isEnabled);
  const { data, error, refetch } = query;
  const client = useQueryClient();
  const [hiddenIds, setHiddenIds] = useState<string[]>([]);
  const projects = useMemo(() => data?.filter(({ id }) => !hiddenIds.includes(id)), [data, hiddenIds]);

  useEffect(() => {
    setHiddenIds((ids) => {
      const stillListed = ids.filter((hiddenId) => data?.some(({ id }) => id === hiddenId));
      return stillListed.length === ids.length ? ids : stillListed;
    });
  }, [data]);

  /** Shows a project at once with the data of the list, while its own record is read. */
  function preview(projectId: string): void {
    const listed = data?.find(({ id }) => id === projectId);
    const queryKey = projectKeys.detail(projectId);
    if (!listed || client.getQueryData(queryKey)) return;
    client.setQueryData(queryKey, listed);
    void client.invalidateQueries({ queryKey, refetchType: 'none' });
  }

  return {
    /** Undefined until the first answer. */
    projects,
    query,
    error,
    refetch,
    preview,
    isListed: (projectId: string) => projects?.some(({ id }) => id === projectId) ?? false,
    hide: (projectId: string) => setHiddenIds((ids) => [...ids, projectId]),
  };
}

export type ProjectList = ReturnType<typeof useProjectList>;
