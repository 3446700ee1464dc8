import { TextInput } from '@mantine/core';
import { useState } from 'react';
import { PagedChoice } from '../../core/controls/paged-choice.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { useDesktopProjects } from '../../core/data/projects/project-navigation.ts';
import type { Project } from '../../core/data/projects/project-records.ts';
import { fieldClasses, selectClasses } from '../../core/forms/field-classes.ts';
import { inOneForm } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';

type Props = {
  /** The prefix of the screen's element classes. */
  block: string;
  value: string;
  /** The chosen project, which may be on another page of the list. */
  chosen: Project | undefined;
  onChange: (projectId: string) => void;
  /** False while offline or while something is being saved. */
  canSearch: boolean;
  canChoose: boolean;
};

const pageSize = 20;
const toOption = ({ id, title }: Project) => ({ value: id, label: title });

/** Finds a project by its name, or page by page. */
export function ProjectChoice({ block, value, chosen, onChange, canSearch, canChoose }: Props) {
  const isOnline = useOnlineStatus();
  const { t } = useTranslation();
  const [search, setSearch] = useState('');
  const [page, setPage] = useState(1);
  const projects = useDesktopProjects(isOnline);
  const found = projects.data?.filter((project) => isMeant(project, search));
  return (
    <>
      <TextInput
        classNames={fieldClasses(`${block}__project-search`)}
        label={t('desktopRun.projectSearch')}
        value={search}
        onChange={({ currentTarget }) => {
          setSearch(currentTarget.value);
          setPage(1);
        }}
        disabled={!canSearch}
      />
      <PagedChoice
        classNames={selectClasses(`${block}__project`)}
        label={t('desktopRun.project')}
        data={found?.slice((page - 1) * pageSize, page * pageSize).map(toOption)}
        chosen={chosen && toOption(chosen)}
        value={value}
        onChange={onChange}
        pages={{
          page,
          totalPages: found && Math.ceil(found.length / pageSize),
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

const isMeant = ({ title, description }: Project, search: string) =>
  inOneForm(`${title}\n${description ?? ''}`)
    .toLowerCase()
    .includes(inOneForm(search).trim().toLowerCase());
