import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { PagedChoice } from '../../core/controls/paged-choice.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import type { Paged } from '../../core/data/paged.ts';
import { workspaceFieldClasses } from '../../core/forms/workspace-field-classes.ts';
import { PageButtons } from '../page-buttons.tsx';

type Item = { id: string; title: string };

type Props<Found extends Item> = {
  name: string;
  label: string;
  query: UseQueryResult<Paged<Found>>;
  /** Leaves out records that can't be chosen; without it all are offered. */
  isOffered?: (item: Found) => boolean;
  page: number;
  onPageChange: (page: number) => void;
  value: string;
  onChange: (id: string) => void;
  error: string | undefined;
  disabled: boolean;
  /** The way on where there is nothing to choose. */
  whenEmpty?: ReactNode;
};

/** Picks a record from a paged list, and shows whether the list is loading, empty or could not be read. */
export function PagedSelect<Found extends Item>(props: Props<Found>) {
  const { query, isOffered = () => true, page, onPageChange, disabled, name, whenEmpty, ...choice } = props;
  const found = query.isError ? undefined : query.data;
  return (
    <PagedChoice
      {...choice}
      classNames={workspaceFieldClasses(name)}
      required
      searchable={false}
      clearable={false}
      data={found?.data.filter(isOffered).map(({ id, title }) => ({ value: id, label: title }))}
      disabled={disabled || !found}
    >
      <QueryStateView query={query} enabled={!disabled} centered={false} />
      {found?.data.length === 0 && (whenEmpty ?? <WorkspaceStateView empty centered={false} />)}
      <PageButtons page={page} found={found} disabled={disabled} onChange={onPageChange} />
    </PagedChoice>
  );
}
