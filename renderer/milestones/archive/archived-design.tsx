import { Alert, Badge, Text, Title, UnstyledButton } from '@mantine/core';
import { IconChevronRight } from '@tabler/icons-react';
import { FallbackImage } from '../../core/controls/images/fallback-image.tsx';
import { BackButton } from '../../core/controls/pages/back-button.tsx';
import type { DesignSnapshot } from '../../core/data/designs/flow-chart-snapshots.ts';
import { recordStatusColor, recordStatusLabelKey } from '../../core/data/test-records/record-status.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';

type Props = {
  /** Absent when the archive does not hold it. */
  design: DesignSnapshot | undefined;
  onBack: () => void;
  onSelectTestCase: (id: string) => void;
};

const part = (name: string) => `vostrel-milestone-archive-drawer__${name}`;

export function ArchivedDesign({ design, onBack, onSelectTestCase }: Props) {
  const { t } = useTranslation();
  const backButton = <BackButton label={t('milestones.archive.backToGraph')} onBack={onBack} />;
  if (!design) {
    return (
      <>
        {backButton}
        <Alert role="alert" color="red">
          {t('flowChart.designSnapshotNotFound')}
        </Alert>
      </>
    );
  }
  const { title, description, imageUrl, prds, testCases } = design;
  return (
    <>
      {backButton}
      <FallbackImage src={imageUrl} alt={title} className={part('image')} fallback={null} />
      {description && (
        <Text size="sm" className={part('text')} lang={writtenLanguage(description)}>
          {description}
        </Text>
      )}
      <section className={part('section')}>
        <Title order={3} size="h6">
          {t('flowChart.connectedPrd')}
        </Title>
        {prds.length === 0 && <Nothing>{t('flowChart.noConnectedPrd')}</Nothing>}
        {prds.map((prd) => (
          <Text key={prd.id} size="sm" className={part('text')} lang={writtenLanguage(prd.description)}>
            {prd.ruleGroupTitle ? `${prd.ruleGroupTitle}: ${prd.description}` : prd.description}
          </Text>
        ))}
      </section>
      <section className={part('section')}>
        <Title order={3} size="h6">
          {t('flowChart.includedTestCases')}
        </Title>
        {testCases.length === 0 && <Nothing>{t('flowChart.noIncludedTestCases')}</Nothing>}
        {testCases.map((testCase) => (
          <TestCaseButton key={testCase.id} testCase={testCase} onSelect={onSelectTestCase} />
        ))}
      </section>
    </>
  );
}

function Nothing({ children }: { children: string }) {
  return (
    <Text size="sm" c="dimmed">
      {children}
    </Text>
  );
}

type TestCaseButtonProps = {
  testCase: DesignSnapshot['testCases'][number];
  onSelect: (id: string) => void;
};

function TestCaseButton({ testCase, onSelect }: TestCaseButtonProps) {
  const { t } = useTranslation();
  const { id, title, testPlanTitle, runnerName, resultStatus } = testCase;
  return (
    <UnstyledButton className={part('test-case')} onClick={() => onSelect(id)}>
      <span className={part('test-case-text')}>
        <span lang={writtenLanguage(title)}>{title}</span>
        <Text component="span" size="xs" c="dimmed" lang={writtenLanguage(testPlanTitle + runnerName)}>
          {testPlanTitle} · {runnerName}
        </Text>
      </span>
      <Badge variant="light" color={recordStatusColor(resultStatus)}>
        {t(recordStatusLabelKey(resultStatus))}
      </Badge>
      <IconChevronRight size={16} aria-hidden />
    </UnstyledButton>
  );
}
