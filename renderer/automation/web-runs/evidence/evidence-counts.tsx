import { Alert, Badge } from '@mantine/core';
import type { WebEvidenceList } from '../../../../shared/contracts/web-runs/web-evidence.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';

/** Says how many pictures are missing, and how many may still arrive. */
export function EvidenceCounts({ list, isOfStep }: { list: WebEvidenceList; isOfStep: boolean }) {
  const { t } = useTranslation();
  const { pendingCount, failedCount, blockedCount = 0 } = list;
  return (
    <>
      {failedCount > 0 && (
        <Alert color="yellow">
          {t(isOfStep ? 'webExecution.stepEvidenceFailed' : 'webExecution.evidenceFailed', {
            count: failedCount,
          })}
        </Alert>
      )}
      {blockedCount > 0 && (
        <Alert color="yellow">{t('webExecution.evidenceBlocked', { count: blockedCount })}</Alert>
      )}
      {pendingCount > 0 && (
        <Badge variant="light" color="blue">
          {t('webExecution.evidencePending', { count: pendingCount })}
        </Badge>
      )}
    </>
  );
}
