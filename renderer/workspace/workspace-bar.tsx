/*
 * Draws the workspace's notices and the button that toggles the test cases. The component keeps no
 * state: visibility comes in through props and a click only calls back, so the caller has to store
 * the change and render again. Until isReady is true the button is disabled and marked busy, which
 * keeps a toggle from being stored before it is known whose preference it is.
 */
import { ActionIcon, Text, Tooltip } from '@mantine/core';
import { IconListCheck } from '@tabler/icons-react';
import { useTranslation } from '../core/language/use-translation.ts';

type Props = {
  readOnly: boolean;
  /** It is known whether the user wants to see the test cases. */
  isReady: boolean;
  areTestCasesShown: boolean;
  onToggleTestCases: () => void;
};

/** Says who shares the canvas, and shows or hides the test cases beside it. */
export function WorkspaceBar({ readOnly, isReady, areTestCasesShown, onToggleTestCases }: Props) {
  const { t } = useTranslation();
  // One text serves as both tooltip and accessible name, and it tells what a click will do: with
  // the test cases shown it is the hide text. Readiness is tested first, so the loading text wins
  // whatever areTestCasesShown says.
  const label = t(
    !isReady ? 'common.loading' : areTestCasesShown ? 'workspace.testcases.hide' : 'workspace.testcases.show',
  );
  return (
    <div className="vostrel-workspace__bar">
      <div className="vostrel-workspace__notes">
        {readOnly && (
          <Text size="sm" role="status">
            {t('workspace.readOnly')}
          </Text>
        )}
        <Text size="sm" c="dimmed">
          {t('workspace.sharedNotice')}
        </Text>
      </div>
      <Tooltip label={label}>
        <ActionIcon
          variant={areTestCasesShown ? 'light' : 'default'}
          aria-label={label}
          aria-pressed={areTestCasesShown}
          aria-busy={!isReady}
          disabled={!isReady}
          data-design-selection-preserve
          onClick={onToggleTestCases}
        >
          <IconListCheck size={18} />
        </ActionIcon>
      </Tooltip>
    </div>
  );
}
