import { Badge, Checkbox, Title } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import type { RecordGroup } from './found-records.ts';
import { Cell, HeadCell, Row } from './list-parts.tsx';

type Props = { group: RecordGroup; rowIndex: number };

const part = (name: string) => `vostrel-runner-overview__${name}`;

function useGroupTitle({ title }: RecordGroup): string {
  const { t } = useTranslation();
  return title ?? t('testRunners.unsectioned');
}

/** Names a section and says how many of its test cases follow. */
export function GroupTitle({ group, rowIndex }: Props) {
  const title = useGroupTitle(group);
  return (
    <Row aria-rowindex={rowIndex} className={part('group-title')}>
      <Cell>
        <Title order={3} size="h5" lang={writtenLanguage(title)}>
          {title}
        </Title>
        <Badge variant="light" color="gray" flex="none">
          {group.records.length}
        </Badge>
      </Cell>
    </Row>
  );
}

type HeadProps = Props & {
  isSelected: (recordId: string) => boolean;
  onToggle: (recordIds: readonly string[]) => void;
};

/** Says what stands in the columns, and ticks the whole section. */
export function GroupHead({ group, rowIndex, isSelected, onToggle }: HeadProps) {
  const { t } = useTranslation();
  const title = useGroupTitle(group);
  const selectedCount = group.records.filter(({ id }) => isSelected(id)).length;
  const isAllSelected = selectedCount === group.records.length;
  return (
    <Row aria-rowindex={rowIndex} className={`${part('row')} ${part('head')}`}>
      <HeadCell className={part('select-cell')}>
        <Checkbox
          size="xs"
          checked={isAllSelected}
          indeterminate={selectedCount > 0 && !isAllSelected}
          onChange={() => onToggle(group.records.map(({ id }) => id))}
          aria-label={`${t('testRunners.selectVisible')}: ${title}`}
        />
      </HeadCell>
      <HeadCell className={part('code-cell')}>{t('testRunners.testcaseId')}</HeadCell>
      <HeadCell className={part('title-cell')}>{t('testRunners.testcaseTitle')}</HeadCell>
      <HeadCell className={part('labels-cell')}>{t('testRunners.labels')}</HeadCell>
      <HeadCell className={part('priority-cell')}>{t('testcases.metadata.priority')}</HeadCell>
      <HeadCell className={part('tester-cell')}>{t('milestones.tester')}</HeadCell>
      <HeadCell className={part('status-cell')}>{t('testRunners.status')}</HeadCell>
      <HeadCell className={part('quick-view-cell')} aria-label={t('testRunners.openQuickView')} />
    </Row>
  );
}
