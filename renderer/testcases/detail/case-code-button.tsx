/*
 * Offers two buttons that copy the address of a test case's page, one showing its code and one an
 * icon. Both take their texts and click handler from useUrlCopy, which leaves the copying and the
 * notification to copyTestCaseDetailUrl.
 */
import { ActionIcon, Tooltip, UnstyledButton } from '@mantine/core';
import { IconLink } from '@tabler/icons-react';
import type { MouseEvent } from 'react';
import type { TestCase } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { copyTestCaseDetailUrl } from '../copy-test-case-detail-url.ts';
import { formatTestCaseCode } from '../format-test-case-code.ts';

type Props = { testCase: TestCase };

/** The number that people name a test case by; it copies the address of its page. */
export function CaseCodeButton({ testCase }: Props) {
  const code = formatTestCaseCode(testCase.caseNumber);
  // Called before the return below, because hooks must run on every render, even when there is no
  // code to show.
  const copy = useUrlCopy(testCase, code);
  if (!code) return null;
  return (
    <Tooltip label={copy.tooltip}>
      <UnstyledButton
        className="vostrel-testcase-detail-view__code"
        aria-label={copy.label}
        onClick={copy.onClick}
      >
        {code}
      </UnstyledButton>
    </Tooltip>
  );
}

/**
 * Unlike the button above it also appears without a code; its label then names the title.
 */
export function CopyUrlButton({ testCase }: Props) {
  const copy = useUrlCopy(testCase, formatTestCaseCode(testCase.caseNumber));
  return (
    <Tooltip label={copy.tooltip}>
      <ActionIcon variant="subtle" color="gray" aria-label={copy.label} onClick={copy.onClick}>
        <IconLink size={16} aria-hidden />
      </ActionIcon>
    </Tooltip>
  );
}

function useUrlCopy(testCase: TestCase, code: string | null) {
  const { t } = useTranslation();
  return {
    tooltip: t('testcases.detailUrlCopy.tooltip'),
    label: t('testcases.detailUrlCopy.aria', { id: code ?? testCase.title }),
    onClick(event: MouseEvent) {
      // Keeps the click from also triggering a handler of an element around the button.
      event.stopPropagation();
      // The whole record is passed on, so a path that it carries at run time decides the copied
      // address. Nothing waits for the promise, as failures are caught and reported inside.
      void copyTestCaseDetailUrl(testCase, t);
    },
  };
}
