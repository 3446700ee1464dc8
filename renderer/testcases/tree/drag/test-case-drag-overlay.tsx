/*
 * Fills the drag card for a test case with an icon, its title and its code; a null code becomes
 * undefined, and the card then leaves it out.
 */
import { IconFileText } from '@tabler/icons-react';
import type { TestCase } from '../../../core/data/test-cases/test-case-records.ts';
import { formatTestCaseCode } from '../../format-test-case-code.ts';
import { DragCard } from './drag-card.tsx';

type Props = { testCase: TestCase; destination?: string };

export function TestCaseDragOverlay({ testCase: { caseNumber, title }, destination }: Props) {
  return (
    <DragCard
      icon={<IconFileText size={16} aria-hidden />}
      code={formatTestCaseCode(caseNumber) ?? undefined}
      title={title}
      destination={destination}
    />
  );
}
