/*
 * Draws the head of the milestones page: title, total count, whatever the caller adds, and the
 * button that leads to the create page. The total is a query of its own, so it can fail while the
 * list is fine, and then gets a small retry button here. When the list has failed as well, that
 * button is left out, since the list's retry reads both.
 */
import { Button, Group, Text, Title } from '@mantine/core';
import { IconPlus } from '@tabler/icons-react';
import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { RefusableButton } from '../../core/controls/refusable-button.tsx';
import type { Paged } from '../../core/data/paged.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { milestonesPath } from '../milestone-paths.ts';
import { useMilestoneRefusal } from '../use-milestone-refusal.ts';

type Props = {
  projectId: string;
  total: UseQueryResult<Pick<Paged<unknown>, 'total'>>;
  /** The list has failed and offers to read the total, too. */
  hasListFailed: boolean;
  navigate: (path: string) => void;
  /** What else can be made from here. */
  children?: ReactNode;
};

export function MilestonesHeader({ projectId, total, hasListFailed, navigate, children }: Props) {
  const { t } = useTranslation();
  const refusal = useMilestoneRefusal(projectId);
  // Zero is a real count and is shown as such. The dash stands for a count not yet read, and also
  // for a failed read that still holds an older count.
  const count = total.data?.total;
  return (
    <header className="vostrel-milestone-project-view__header">
      <Title order={2} size="h3">
        {t('milestones.title')}
      </Title>
      <Text size="sm" c="dimmed">
        {count === undefined || total.isError ? '—' : t('milestones.totalCount', { count })}
      </Text>
      {total.isError && !hasListFailed && (
        <Button
          size="compact-xs"
          variant="default"
          loading={total.isFetching}
          onClick={() => total.refetch()}
        >
          {t('common.retry')}
        </Button>
      )}
      <Group gap="xs" ml="auto">
        {children}
        <RefusableButton
          leftSection={<IconPlus size={16} aria-hidden />}
          refusal={refusal}
          onClick={() => navigate(`${milestonesPath(projectId)}/create`)}
        >
          {t('milestones.add')}
        </RefusableButton>
      </Group>
    </header>
  );
}
