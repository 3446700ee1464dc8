import { Badge, Button, Table } from '@mantine/core';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';
import { recordStatusColor, recordStatusLabelKey } from '../../core/data/test-records/record-status.ts';
import { formatMoment } from '../../core/language/format-moment.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';

type Props = {
  records: readonly MilestoneTestcaseRecord[];
  selectedId: string;
  onSelect: (recordId: string) => void;
};

/** One page of what a runner has tested. */
export function RunnerRecordsTable({ records, selectedId, onSelect }: Props) {
  const { t, language } = useTranslation();
  return (
    <Table.ScrollContainer type="native" minWidth={520}>
      <Table verticalSpacing="xs">
        <Table.Thead>
          <Table.Tr>
            <Table.Th>{t('desktopWorkspace.cases')}</Table.Th>
            <Table.Th>{t('desktopWorkspace.status')}</Table.Th>
            <Table.Th>{t('desktopWorkspace.version')}</Table.Th>
            <Table.Th>{t('desktopWorkspace.detail')}</Table.Th>
          </Table.Tr>
        </Table.Thead>
        <Table.Tbody>
          {records.map(({ id, testCase, testCaseId, status, updatedAt }) => (
            <Table.Tr key={id} bg={id === selectedId ? 'var(--mantine-primary-color-light)' : undefined}>
              <Table.Td lang={writtenLanguage(testCase?.title ?? '')}>
                {testCase?.title ?? testCaseId}
              </Table.Td>
              <Table.Td>
                <Badge variant="light" miw="max-content" color={recordStatusColor(status)}>
                  {t(recordStatusLabelKey(status))}
                </Badge>
              </Table.Td>
              <Table.Td className="vostrel-runner-results__moment">
                {formatMoment(language, updatedAt)}
              </Table.Td>
              <Table.Td>
                <Button
                  variant="default"
                  size="compact-xs"
                  aria-pressed={id === selectedId}
                  onClick={() => onSelect(id)}
                >
                  {t('desktopWorkspace.steps')}
                </Button>
              </Table.Td>
            </Table.Tr>
          ))}
        </Table.Tbody>
      </Table>
    </Table.ScrollContainer>
  );
}
