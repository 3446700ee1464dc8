import { Alert, Button } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = { isTooLarge: boolean; isRetrying: boolean; retry: () => void };

/** Says why the workspace is not shown as it is, and reads it again. */
export function WorkspaceFailure({ isTooLarge, isRetrying, retry }: Props) {
  const { t } = useTranslation();
  return (
    <Alert color="orange" title={t('common.error')} role="alert" className="vostrel-workspace__failure">
      <div>{t(isTooLarge ? 'workspace.mappingCapacityNotice' : 'mapping.snapshot.loadError')}</div>
      <Button variant="default" size="xs" mt="sm" loading={isRetrying} onClick={retry}>
        {t('common.retry')}
      </Button>
    </Alert>
  );
}
