/*
 * Shows a test case in a panel with a header, a button to its full page and the same detail view
 * that the page uses. The title comes from the caller, so the header can name the test case before
 * the detail has loaded it. The close button and the closing key share one way out, which goes
 * through leaveForms before the panel closes and the focus returns.
 */
import { ActionIcon, Button, Text, Title } from '@mantine/core';
import { IconArrowsDiagonal, IconX } from '@tabler/icons-react';
import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { useClosingKey } from '../../core/controls/pages/use-closing-key.ts';
import { useLeaveForms } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { RunnerTestCaseDetail, type RunnerTestCaseDetailProps } from './runner-test-case-detail.tsx';
import './test-record.css';
import { usePanelFocus } from './use-panel-focus.ts';

/**
 * What isn't taken out for the panel itself is handed on to RunnerTestCaseDetail unchanged.
 */
type Props = RunnerTestCaseDetailProps & {
  testCaseTitle: string;
  onClose: () => void;
  onOpenPage: () => void;
};

const block = 'vostrel-test-record-panel';

/** A test case of a runner beside the runner's list. */
export function RunnerTestCaseSidePanel({ testCaseTitle, onClose, onOpenPage, ...detail }: Props) {
  const { t } = useTranslation();
  const leaveForms = useLeaveForms();
  const panel = useRef<HTMLElement>(null);
  // Gets the test case's id as well, since the panel can stay open while another one is selected.
  const returnFocus = usePanelFocus(panel, detail.testCaseId);
  const close = () =>
    leaveForms(() => {
      // The list can't take the focus while the panel lies over it.
      flushSync(onClose);
      // Has to come after flushSync, which renders the state changes of onClose at once instead of
      // at the end of the event.
      returnFocus();
    });
  useClosingKey(true, close, panel);

  // The tabIndex of -1 lets code focus the panel without making it a stop for the Tab key.
  return (
    <aside
      ref={panel}
      tabIndex={-1}
      className={block}
      aria-label={`${t('testRunners.detailPanelTitle')}: ${testCaseTitle}`}
    >
      <header className={`${block}__header`} data-stays="above">
        <div>
          <Text size="xs" c="dimmed" fw={700} className={`${block}__kind`}>
            {t('testRunners.detailPanelTitle')}
          </Text>
          <Title
            order={2}
            size="h5"
            className={`${block}__title`}
            title={testCaseTitle}
            lang={writtenLanguage(testCaseTitle)}
          >
            {testCaseTitle}
          </Title>
        </div>
        <ActionIcon variant="subtle" color="gray" aria-label={t('common.close')} onClick={close}>
          <IconX size={18} aria-hidden />
        </ActionIcon>
      </header>
      <div className={`${block}__hint`}>
        <Text size="xs" c="dimmed" className={`${block}__beside-list`}>
          {t('testRunners.detailPanelDescription')}
        </Text>
        <Button
          size="xs"
          variant="default"
          leftSection={<IconArrowsDiagonal size={15} aria-hidden />}
          onClick={onOpenPage}
        >
          {t('testRunners.openFullPage')}
        </Button>
      </div>
      <RunnerTestCaseDetail {...detail} />
    </aside>
  );
}
