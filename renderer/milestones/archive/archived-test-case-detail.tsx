/*
 * Shows one archived test case as it was recorded: the way back, a notice with the time of
 * archiving, badges, titles, facts, steps and memos. What it shows comes from the one test case it
 * is given, so it fetches nothing itself and keeps no state of its own. The only way out is
 * onBack, which leaves the change of view to the caller.
 */
import { Alert, Badge, Group, Text, Title } from '@mantine/core';
import { BackButton } from '../../core/controls/pages/back-button.tsx';
import { usePlatformName } from '../../core/controls/platforms/platforms.tsx';
import type { ArchivedTestCase } from '../../core/data/designs/flow-chart-snapshots.ts';
import { recordStatusColor, recordStatusLabelKey } from '../../core/data/test-records/record-status.ts';
import { formatMoment } from '../../core/language/format-moment.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { ArchivedMemoItem } from './archived-memo-item.tsx';
import { ArchivedStepCard } from './archived-step-card.tsx';

type Props = { testCase: ArchivedTestCase; onBack: () => void };

/**
 * part('facts') gives vostrel-milestone-archive-drawer__facts. The prefix is the class name of the
 * drawer, and no stylesheet is imported here, so the two names have to change together.
 */
const part = (name: string) => `vostrel-milestone-archive-drawer__${name}`;

/** A test case as it was when its milestone was completed, with its results. */
export function ArchivedTestCaseDetail({ testCase, onBack }: Props) {
  const { t, language } = useTranslation();
  const nameOf = usePlatformName();
  // The snapshot stays an object of its own because it has a title too: the heading shows the
  // title of the test case, the footer that of the snapshot.
  const { snapshot, title, description, platform, resultStatus, steps, memos } = testCase;
  // The translated label is also the React key of its row, so no two labels may read the same in
  // any language. The fallbacks use ||, so an empty section or tester name is replaced just like a
  // null one.
  const facts = [
    [t('flowChart.testPlan'), testCase.testPlanTitle],
    [t('flowChart.runner'), testCase.runnerName],
    [t('flowChart.section'), testCase.sectionTitle || '-'],
    [t('flowChart.tester'), testCase.testerName || t('testRunners.noTester')],
  ] as const;
  // Steps appear in the order they come in and are numbered by position: a first step with
  // displayOrder 5 is still number 1. Their key is the first id that is not null or undefined;
  // without either id, displayOrder and index together keep it unique among such steps.
  return (
    <>
      <BackButton label={t('flowChart.backToNodeDetail')} onBack={onBack} />
      <Alert color="violet">
        {t('flowChart.archivedTestCaseNotice', { archivedAt: formatMoment(language, snapshot.archivedAt) })}
      </Alert>
      <header className={part('section')}>
        <Group gap="xs">
          <Badge color="violet">{nameOf(platform)}</Badge>
          <Badge variant="light" color={recordStatusColor(resultStatus)}>
            {t(recordStatusLabelKey(resultStatus))}
          </Badge>
        </Group>
        <Title order={3} size="h4" lang={writtenLanguage(title)}>
          {title}
        </Title>
        {description && (
          <Text size="sm" className={part('text')} lang={writtenLanguage(description)}>
            {description}
          </Text>
        )}
      </header>
      <dl className={part('facts')}>
        {facts.map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd lang={writtenLanguage(value)}>{value}</dd>
          </div>
        ))}
      </dl>
      <section className={part('section')}>
        <Title order={4} size="h6">
          {t('milestones.stepResults')}
        </Title>
        {steps.length === 0 && <Nothing text={t('testcases.steps.empty')} />}
        {steps.map((step, index) => (
          <ArchivedStepCard
            key={step.sourceStepResultId ?? step.sourceTestCaseStepId ?? `${step.displayOrder} ${index}`}
            step={step}
            number={index + 1}
          />
        ))}
      </section>
      <section className={part('section')}>
        <Title order={4} size="h6">
          {t('milestones.memoComments', { count: memos.length })}
        </Title>
        {memos.length === 0 && <Nothing text={t('milestones.noMemos')} />}
        {memos.map((memo) => (
          <ArchivedMemoItem key={memo.sourceMemoId} memo={memo} />
        ))}
      </section>
      <Text component="footer" size="xs" c="dimmed">
        {t('flowChart.snapshotVersion', { title: snapshot.title })}
      </Text>
    </>
  );
}

/**
 * Stands below a heading whose list is empty, so that the section remains and says so.
 */
function Nothing({ text }: { text: string }) {
  return (
    <Text size="sm" c="dimmed">
      {text}
    </Text>
  );
}
