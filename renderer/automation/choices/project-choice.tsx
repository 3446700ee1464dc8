import { TextInput } from '@mantine/core';
import { useDebouncedValue } from '@mantine/hooks';
import { useState } from 'react';
import { PagedChoice } from '../../core/controls/paged-choice.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { useDesktopProjects } from '../../core/data/desktop-queries.ts';
import type { Project } from '../../core/data/projects/project-records.ts';
import { fieldClasses, selectClasses } from '../../core/forms/field-classes.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';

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

const toOption = ({ id, title }: Project) => ({ value: id, label: title });

/** Finds a project by its name, or page by page. */
export function ProjectChoice({ block, value, chosen, onChange, canSearch, canChoose }: Props) {
  const isOnline = useOnlineStatus();
  const { t } = useTranslation();
  const [typed, setTyped] = useState('');
  const [search] = useDebouncedValue(typed, 250);
  const [page, setPage] = useState(1);
  const projects = useDesktopProjects(page, search, isOnline);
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
      <PagedChoice
        classNames={selectClasses(`${block}__project`)}
        label={t('desktopRun.project')}
        data={projects.data?.data.map(toOption)}
        chosen={chosen && toOption(chosen)}
        value={value}
        onChange={onChange}
        pages={{
          page,
          totalPages: projects.data?.pagination.totalPages,
          onChange: setPage,
          disabled: !canSearch,
        }}
        disabled={!canChoose}
        withAsterisk
        selectFirstOptionOnChange
      />
      <QueryStateView query={projects} enabled={isOnline} centered={false} />
    </>
  );
}
