/*
 * Lists the metadata of a test case as labelled pairs in a definition list. Each pair goes through
 * Fact, which translates the label and puts a dash where its content is falsy. Type, priority and
 * status are looked up in their option lists to get a translated badge, and platforms and labels
 * become one badge per entry. A stored value without a matching option is shown as its raw text.
 */
import { Badge } from '@mantine/core';
import type { ReactNode } from 'react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { TestCase } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import {
  findOption,
  TEST_CASE_PLATFORM_OPTIONS,
  TEST_CASE_PRIORITY_OPTIONS,
  TEST_CASE_STATUS_OPTIONS,
  TEST_CASE_TYPE_OPTIONS,
  type TestCaseOption,
} from '../metadata/test-case-options.ts';
import { CaseCodeButton } from './case-code-button.tsx';

/**
 * Keyed by the stored value. A priority without an entry turns gray, and so does null, which is
 * looked up as an empty string.
 */
const priorityColors: Partial<Record<string, string>> = { CRITICAL: 'red', HIGH: 'red', MEDIUM: 'yellow' };

export function TestCaseFacts({ testCase }: { testCase: TestCase }) {
  const { type, priority, status, platform, labels } = testCase;
  // Platforms and labels serve as their own React keys, so they must not repeat within a test
  // case; contentOf in the editor removes repetitions. The length checks matter as well: an empty
  // array is truthy, so Fact would show an empty field for it, whereas false leads to the dash.
  return (
    <dl className="vostrel-testcase-detail-view__facts">
      <Fact label="testcases.metadata.id">
        {testCase.caseNumber !== null && <CaseCodeButton testCase={testCase} />}
      </Fact>
      <Fact label="testcases.metadata.type">
        <Value value={type} options={TEST_CASE_TYPE_OPTIONS} color="gray" />
      </Fact>
      <Fact label="testcases.metadata.priority">
        <Value
          value={priority}
          options={TEST_CASE_PRIORITY_OPTIONS}
          color={priorityColors[priority ?? ''] ?? 'gray'}
        />
      </Fact>
      <Fact label="testcases.metadata.status">
        <Value
          value={status}
          options={TEST_CASE_STATUS_OPTIONS}
          color={status === 'DRAFT' ? 'blue' : 'gray'}
        />
      </Fact>
      <Fact label="testcases.metadata.platform">
        {platform.length > 0 && platform.map((value) => <Platform key={value} value={value} />)}
      </Fact>
      <Fact label="testcases.metadata.version">{testCase.version}</Fact>
      <Fact label="testcases.metadata.labels">
        {labels.length > 0 &&
          labels.map((label) => (
            <Badge key={label} variant="light" color="violet">
              {label}
            </Badge>
          ))}
      </Fact>
      <Fact label="testcases.metadata.references" isLong>
        {testCase.references}
      </Fact>
    </dl>
  );
}

/** A field with its label; what is empty shows as a dash. */
function Fact({ label, isLong, children }: { label: MessageKey; isLong?: boolean; children: ReactNode }) {
  const { t } = useTranslation();
  // Null, false and an empty string become the dash. An element counts as content even if it draws
  // nothing, so a child component has to handle its own empty case. When isLong is undefined,
  // React leaves the data attribute out.
  return (
    <div data-long={isLong}>
      <dt>{t(label)}</dt>
      <dd>{children || '-'}</dd>
    </div>
  );
}

type ValueProps = { value: string | null; options: readonly TestCaseOption[]; color: string };

/** A value that this version doesn't know stands as it is stored. */
function Value({ value, options, color }: ValueProps) {
  const { t } = useTranslation();
  // Has to write the dash itself, as Fact sees this component as an element and can't tell that
  // the value is missing.
  if (!value) return '-';
  const option = findOption(options, value);
  // Returned as bare text without a badge, so the colour is not used for it.
  if (!option) return value;
  return (
    <Badge variant="light" color={color}>
      {t(option.labelKey)}
    </Badge>
  );
}

function Platform({ value }: { value: string }) {
  const { t } = useTranslation();
  // Unlike in Value, an unknown platform still gets a badge, with the stored text on it, so it
  // lines up with the others in the row.
  const option = findOption(TEST_CASE_PLATFORM_OPTIONS, value);
  return (
    <Badge variant="light" color="blue">
      {option ? t(option.labelKey) : value}
    </Badge>
  );
}
