import { Button, Group, Stack, Text } from '@mantine/core';
import { AppModal } from '../../core/controls/dialogs/app-modal.tsx';
import { RowsInSight } from '../../core/controls/rows/rows-in-sight.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { formatTestCaseCode } from '../../testcases/format-test-case-code.ts';
import type { ListedRecord } from './found-records.ts';

type Props = {
  opened: boolean;
  records: readonly ListedRecord[];
  isDeleting: boolean;
  onConfirm: () => void;
  onClose: () => void;
};

const lineHeight = () => 28;

/** Asks before test cases leave a runner together with what was recorded about them. */
export function ExclusionDialog({ opened, records, isDeleting, onConfirm, onClose }: Props) {
  const { t } = useTranslation();
  const count = records.length;
  return (
    <AppModal
      opened={opened}
      onClose={() => !isDeleting && onClose()}
      title={t('testRunners.bulkExcludeTitle')}
      withCloseButton={!isDeleting}
    >
      <Stack>
        <div>
          <Text size="sm">{t('testRunners.bulkExcludeConfirm', { count })}</Text>
          <div className="vostrel-runner-overview__excluded">
            <RowsInSight
              aria-label={t('nav.testcases')}
              rows={records.map(({ id, testCase }) => ({ key: id, ...testCase }))}
              estimateHeight={lineHeight}
              renderRow={({ caseNumber, title }) => (
                <div lang={writtenLanguage(title)}>
                  {[formatTestCaseCode(caseNumber), title].filter(Boolean).join(' · ')}
                </div>
              )}
            />
          </div>
          <Text size="sm" c="dimmed" mt="xs">
            {t('testRunners.bulkExcludeDescription')} {t('testRunners.bulkExcludeResults')}
          </Text>
        </div>
        <Group justify="flex-end" gap="xs">
          <Button variant="default" data-autofocus disabled={isDeleting} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button color="red" loading={isDeleting} disabled={count === 0} onClick={onConfirm}>
            {t('testRunners.bulkExcludeAction')}
          </Button>
        </Group>
      </Stack>
    </AppModal>
  );
}
