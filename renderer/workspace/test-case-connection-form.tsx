import { Alert, Button, Group, Select, Stack, Text } from '@mantine/core';
import { useMemo, useState } from 'react';
import type { Design } from '../core/data/designs/design-records.ts';
import type { MappedTestCase } from '../core/data/designs/mapping.ts';
import type { MappingVersion } from '../core/data/version-tokens.ts';
import { SubmitButton } from '../core/forms/submit-button.tsx';
import { useTranslation } from '../core/language/use-translation.ts';
import { formatTestCaseCode } from '../testcases/format-test-case-code.ts';

type Props = {
  designs: readonly Design[];
  testCases: readonly MappedTestCase[];
  mappingVersion: MappingVersion;
  readOnly: boolean;
  isLinking: boolean;
  isReloading: boolean;
  reload: () => Promise<MappingVersion | null>;
  /** Answers whether the links have changed since that version. */
  link: (version: MappingVersion, designId: string, testCaseId: string) => Promise<boolean>;
  onCancel: () => void;
};

/** More would only slow the list down; typing finds the rest. */
const shownOptions = 100;

export function TestCaseConnectionForm(props: Props) {
  const { designs, testCases, readOnly, isLinking, isReloading } = props;
  const { t } = useTranslation();
  const [version, setVersion] = useState(props.mappingVersion);
  const [problem, setProblem] = useState<'connectionConflict' | 'connectionReloadFailed'>();
  // Null means that the user has emptied the field, which shows a message.
  const [designId, setDesignId] = useState<string | null>(designs.length === 1 ? (designs[0]?.id ?? '') : '');
  const [testCaseId, setTestCaseId] = useState<string | null>('');
  const options = useMemo(
    () => ({
      designs: designs.map(({ id, title }) => ({ value: id, label: title })),
      testCases: testCases.map(({ id, title, caseNumber }) => ({
        value: id,
        label: [formatTestCaseCode(caseNumber), title].filter(Boolean).join(' · '),
      })),
    }),
    [designs, testCases],
  );

  const testCase = testCases.find(({ id }) => id === testCaseId);
  const isChosen = Boolean(designId && testCaseId);
  const isAvailable = testCase !== undefined && designs.some(({ id }) => id === designId);
  const isLinked = Boolean(designId && testCase?.designIds.includes(designId));
  const isBusy = isLinking || isReloading;
  const canSubmit = !readOnly && !isBusy && !problem && isAvailable && !isLinked;
  const notice = readOnly ? 'connectionReadOnly' : problem;

  async function submit(): Promise<void> {
    if (!canSubmit || !designId || !testCaseId) return;
    if (await props.link(version, designId, testCaseId)) setProblem('connectionConflict');
  }
  async function reload(): Promise<void> {
    const newest = await props.reload();
    if (newest) setVersion(newest);
    setProblem(newest ? undefined : 'connectionReloadFailed');
  }
  const field = {
    searchable: true,
    required: true,
    limit: shownOptions,
    nothingFoundMessage: t('desktopWorkspace.empty'),
    disabled: isBusy || readOnly,
  };
  const requiredError = (value: string | null) =>
    value === null && t('workspace.testcases.connectionRequired');

  return (
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        void submit();
      }}
    >
      <Stack>
        <Text size="sm">{t('workspace.testcases.connectionDescription')}</Text>
        {notice && (
          <Alert color="orange" role="alert">
            {t(`workspace.testcases.${notice}`)}
          </Alert>
        )}
        <Select
          {...field}
          label={t('workspace.testcases.connectionDesign')}
          data={options.designs}
          value={designId || null}
          onChange={setDesignId}
          error={requiredError(designId)}
        />
        <Select
          {...field}
          data-autofocus
          label={t('workspace.testcases.connectionTestCase')}
          data={options.testCases}
          value={testCaseId || null}
          onChange={setTestCaseId}
          error={requiredError(testCaseId)}
        />
        {isLinked && <Text size="sm">{t('workspace.testcases.connectionAlreadyLinked')}</Text>}
        {isChosen && !isAvailable && (
          <Text size="sm" c="red">
            {t('workspace.testcases.connectionUnavailable')}
          </Text>
        )}
        <Group justify="flex-end" gap="xs">
          <Button variant="subtle" loading={isReloading} disabled={isLinking} onClick={reload}>
            {t('workspace.testcases.connectionReload')}
          </Button>
          <Button variant="default" disabled={isBusy} onClick={props.onCancel}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={isLinking} disabled={!canSubmit}>
            {t('workspace.testcases.connectionSubmit')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
