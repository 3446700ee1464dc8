import { Alert, Button, Group, Loader, Paper, Text, Title } from '@mantine/core';
import { useEffect, useRef } from 'react';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type {
  WebScriptGeneration,
  WebScriptGenerationStatus,
} from '../../../core/data/web-runs/web-script-generation.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';

export const GENERATION_STATUS_MESSAGE_KEYS = {
  GENERATING: 'webExecution.generationGenerating',
  REVIEW_REQUIRED: 'webExecution.generationReview',
  NEEDS_INPUT: 'webExecution.generationNeedsInput',
  FAILED: 'webExecution.generationFailed',
  TIMED_OUT: 'webExecution.generationTimedOut',
  CANCELLED: 'webExecution.generationCancelled',
} as const satisfies Record<WebScriptGenerationStatus, MessageKey>;

type Standing = {
  receipt: WebScriptGeneration | undefined;
  active: boolean;
  cancelRequested: boolean;
  /** The state of the generation could not be read. */
  failed: boolean;
  /** There is no generation whose state could be read. */
  isNotBegun: boolean;
  accessDenied: boolean;
};

type Props = Standing & {
  visible: boolean;
  canCancel: boolean;
  cancelling: boolean;
  persistenceAvailable: boolean;
  environmentName: string | undefined;
  onCancel: () => void;
  onRefresh: () => void;
};

const root = 'vostrel-web-execution-form__generation';

/** Shows how far a model is with writing a script. */
export function WebGenerationProgress({ visible, ...props }: Props) {
  const { t } = useTranslation();
  const { active, failed, accessDenied, cancelling } = props;
  const status = props.receipt?.status ?? '';
  const hasNoScript = failed || accessDenied || ['NEEDS_INPUT', 'FAILED', 'TIMED_OUT'].includes(status);
  const panel = useRef<HTMLElement>(null);
  useEffect(() => {
    // The panel is far above the button that starts a generation, and its own cancel button disappears at the end.
    if (active || document.activeElement === document.body) panel.current?.focus();
  }, [active]);
  if (!visible) return null;
  return (
    <Paper ref={panel} tabIndex={-1} withBorder p="sm" component="section" className={`${root}-panel`}>
      <Title order={3} size="h6" className={`${root}-title`}>
        {t('webExecution.generationTitle')}
      </Title>
      <Text size="sm" c="dimmed" className={`${root}-environment`} style={{ wordBreak: 'break-all' }}>
        {props.environmentName ?? t('webExecution.generationPreviousEnvironment')}
      </Text>
      <Group gap="xs" wrap="nowrap" my={4}>
        {active && !failed && !accessDenied && <Loader size="xs" className={`${root}-loader`} />}
        <Text size="sm" c={hasNoScript ? 'red' : undefined} role="status" className={`${root}-status`}>
          {t(statusMessageKey(props))}
        </Text>
      </Group>
      {active && (
        <Text size="xs" c="dimmed" className={`${root}-notice`}>
          {t('webExecution.generationCloseNotice')}
        </Text>
      )}
      {!props.persistenceAvailable && (
        <Alert color="yellow" mt="xs" className={`${root}-storage`}>
          {t('webExecution.generationStorageUnavailable')}
        </Alert>
      )}
      <Group gap="xs" mt="xs">
        {active && props.canCancel && !accessDenied && (
          <Button
            color="red"
            size="xs"
            loading={cancelling}
            className={`${root}-cancel`}
            onClick={props.onCancel}
          >
            {t('webExecution.generationCancel')}
          </Button>
        )}
        {!props.isNotBegun && (
          <Button
            variant="default"
            size="xs"
            disabled={cancelling}
            className={`${root}-refresh`}
            onClick={props.onRefresh}
          >
            {t('webExecution.generationRefresh')}
          </Button>
        )}
      </Group>
    </Paper>
  );
}

function statusMessageKey({ receipt, active, cancelRequested, ...standing }: Standing): MessageKey {
  if (standing.accessDenied) return 'webExecution.generationAccessDenied';
  if (standing.isNotBegun) return 'webExecution.generationNotBegun';
  if (standing.failed) return 'webExecution.generationLookupFailed';
  if (cancelRequested && receipt?.status === 'REVIEW_REQUIRED') return 'webExecution.generationCancelTooLate';
  if (cancelRequested && active) return 'webExecution.generationCancelPending';
  return receipt ? GENERATION_STATUS_MESSAGE_KEYS[receipt.status] : 'webExecution.generationChecking';
}
