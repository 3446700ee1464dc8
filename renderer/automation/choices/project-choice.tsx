import { TextInput } from '@mantine/core';
import { useDebouncedValue } from '@mantine/hooks';
import { useState } from 'react';
import { PageControl } from '../../core/controls/page-control.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { useDesktopProjects } from '../../core/data/desktop-queries.ts';
import type { Project } from '../../core/data/projects/project-records.ts';
import { fieldClasses } from '../../core/forms/field-classes.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { ChoiceSelect } from './choice-select.tsx';

type Props = {
  /** The screen's own name, by which its element classes begin. */
  block: string;
  value: string;
  /** The chosen one, which may stand on another page. */
  chosen: Project | undefined;
  onChange: (projectId: string) => void;
  /** Off while something is under way. */
  canSearch: boolean;
  canChoose: boolean;
};

/** Finds a project by its name, or page by page. */
export function ProjectChoice({ block, value, chosen, onChange, canSearch, canChoose }: Props) {
  const isOnline = useOnlineStatus();
  const { t } = useTranslation();
  const [typed, setTyped] = useState('');
  const [search] = useDebouncedValue(typed, 250);
  const [page, setPage] = useState(1);
  const projects = useDesktopProjects(page, search, isOnline);
  const found = projects.data?.data ?? [];
  const offered = chosen && !found.some(({ id }) => id === chosen.id) ? [chosen, ...found] : found;
  return (
    <>
      <TextInput
        classNames={fieldClasses(`${block}__project-search`)}
        label={t('desktopRun.projectSearch')}
        value={typed}
        onChange={({ currentTarget }) => {
          setTyped(currentTarget.value);
          setPage(1);
        }}
        disabled={!canSearch}
      />
      <ChoiceSelect
        element={`${block}__project`}
        label={t('desktopRun.project')}
        data={offered.map(({ id, title }) => ({ value: id, label: title }))}
        value={value}
        onChange={onChange}
        disabled={!canChoose}
        withAsterisk
      />
      <PageControl
        totalPages={projects.data?.pagination.totalPages}
        page={page}
        onChange={setPage}
        disabled={!canSearch}
      />
      <QueryStateView query={projects} enabled={isOnline} centered={false} />
    </>
  );
}
