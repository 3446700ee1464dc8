/*
 * Puts the automation code panel into a dialog behind a small button, with only the open state
 * held here.
 */
import { Button, Modal } from '@mantine/core';
import { useDisclosure } from '@mantine/hooks';
import { IconCode } from '@tabler/icons-react';
import { useTranslation } from '../../core/language/use-translation.ts';
import { TestCaseAutomationCodePanel } from './test-case-automation-code-panel.tsx';

type Props = { projectId: string; testCaseId: string; readOnly: boolean };

/** The button that opens a test case's automation code; each opening reads it anew. */
export function AutomationCodeViewerModal(props: Props) {
  const { t } = useTranslation();
  const [isOpen, { open, close }] = useDisclosure();
  // Mantine's modal does not keep its content mounted when closed, so each opening mounts a new
  // panel. The key does the same for another test case, which would otherwise inherit the
  // environment picked for the previous one.
  return (
    <>
      <Button
        size="xs"
        variant="default"
        leftSection={<IconCode size={15} aria-hidden />}
        aria-haspopup="dialog"
        onClick={open}
      >
        {t('testcases.code.view')}
      </Button>
      <Modal
        opened={isOpen}
        onClose={close}
        title={t('testcases.code.view')}
        size="xl"
        closeButtonProps={{ 'aria-label': t('common.close') }}
      >
        <TestCaseAutomationCodePanel key={props.testCaseId} {...props} />
      </Modal>
    </>
  );
}
