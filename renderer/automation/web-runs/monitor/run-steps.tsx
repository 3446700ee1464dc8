import { Table, Text } from '@mantine/core';
import type { WebRunStepRecord } from '../../../../shared/contracts/web-runs/web-run.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { StepError } from '../step-error.tsx';

export function RunSteps({ steps }: { steps: WebRunStepRecord[] }) {
  const { t } = useTranslation();
  return (
    <Table className="vostrel-web-run-monitor__steps">
      <Table.Thead>
        <Table.Tr>
          <Table.Th>{t('webExecution.step')}</Table.Th>
          <Table.Th>{t('webExecution.status')}</Table.Th>
          <Table.Th>{t('webExecution.verdict')}</Table.Th>
        </Table.Tr>
      </Table.Thead>
      <Table.Tbody>
        {steps.map(({ id, sequence, status, verdict, errorCode }) => (
          <Table.Tr key={id}>
            <Table.Td>{sequence}</Table.Td>
            <Table.Td>{t(`webExecution.stepState.${status}`)}</Table.Td>
            <Table.Td>
              {t(`webExecution.verdict.${verdict}`)}
              {errorCode && (
                <Text size="sm" c="dimmed" component="div" className="vostrel-web-run-monitor__text">
                  <StepError code={errorCode} />
                </Text>
              )}
            </Table.Td>
          </Table.Tr>
        ))}
      </Table.Tbody>
    </Table>
  );
}
