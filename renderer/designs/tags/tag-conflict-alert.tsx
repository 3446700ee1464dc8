import { Alert, Button } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = { children: string; isReloading: boolean; onReload: () => void };

/** Says that somebody else has changed the design, and offers what is stored now. */
export function TagConflictAlert({ children, isReloading, onReload }: Props) {
  const { t } = useTranslation();
  return (
    <Alert color="orange" title={t('workspace.tags.modal.conflictTitle')}>
      <div>{children}</div>
      <Button variant="default" size="xs" mt="sm" loading={isReloading} onClick={onReload}>
        {t('workspace.tags.modal.reloadLatest')}
      </Button>
    </Alert>
  );
}
