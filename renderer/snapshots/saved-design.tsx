/*
 * Shows one design of a snapshot in a drawer, with a separate component for the drawer's heading.
 * Heading and body each call useSnapshotDesign with the same three ids, so neither has to pass
 * data to the other. Once data is there, the body splits the record among small parts: a notice
 * about the snapshot, the image, the description, the rules and the test cases. The last two share
 * Section, which decides between content and a line for an empty list.
 */
import { Alert, Badge, Box, Card, Group, Stack, Text, Title } from '@mantine/core';
import type { ReactNode } from 'react';
import { FallbackImage } from '../core/controls/images/fallback-image.tsx';
import { RowsInSight } from '../core/controls/rows/rows-in-sight.tsx';
import type { SnapshotDesignDetail } from '../core/data/snapshots/snapshot-records.ts';
import { useSnapshotDesign } from '../core/data/snapshots/snapshots.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { writtenLanguage } from '../core/language/written-language.ts';
import { DrawerHeading } from './drawer-heading.tsx';
import { SavedTestCaseCard } from './saved-test-case-card.tsx';
import { SnapshotReading } from './snapshot-reading.tsx';
import { useSnapshotTexts, versionText } from './use-snapshot-texts.ts';

type Place = { projectId: string; snapshotId: string; designId: string };

/**
 * Until the design is read, the title comes from listedTitle, which a caller may already know, and
 * otherwise stays empty. The fallback is for null and undefined, so a saved title that is an empty
 * string is kept.
 */
export function SavedDesignHeading({ listedTitle = '', ...place }: Place & { listedTitle?: string }) {
  const { t } = useTranslation();
  const { data } = useSnapshotDesign(place.projectId, place.snapshotId, place.designId);
  return (
    <DrawerHeading eyebrow={t('snapshots.designDetail.eyebrow')} title={data?.design.title ?? listedTitle} />
  );
}

/**
 * One estimate for every card, whatever its test case holds. Declared outside the component, the
 * function keeps the same identity from one render to the next.
 */
const estimateCardHeight = () => 400;

/**
 * Without openTestCase the cards get no onOpen and act as plain links to the test case's page.
 */
type Props = Place & { openTestCase?: (snapshotId: string, testCaseId: string) => void };

/** A design as it was when the snapshot was saved, whatever has become of it since. */
export function SavedDesign({ projectId, snapshotId, designId, openTestCase }: Props) {
  const { t } = useTranslation();
  const query = useSnapshotDesign(projectId, snapshotId, designId);
  // Asks for data rather than for the query's state, so this branch covers both waiting and
  // failure, and a design stays in sight for as long as the query holds its data. The hooks stand
  // above it because they must run on every render.
  if (!query.data) {
    return (
      <SnapshotReading query={query} failure="snapshots.designDetail.loadError" heights={[56, 320, 120]} />
    );
  }
  const { snapshot, design, rules, testCases } = query.data;
  return (
    <Stack>
      <SavedNotice snapshot={snapshot} />
      <SavedImage design={design} />
      <SavedDescription design={design} />
      <Section title={t('designs.detail.rules')} count={rules.length} empty={t('designs.detail.noRules')}>
        {rules.map(({ id, ruleGroupTitle, description }) => (
          <Card key={id} withBorder padding="sm" radius="md">
            {ruleGroupTitle && (
              <Text size="xs" c="dimmed" lang={writtenLanguage(ruleGroupTitle)}>
                {ruleGroupTitle}
              </Text>
            )}
            <Text size="sm" className="vostrel-snapshots__text" lang={writtenLanguage(description)}>
              {description}
            </Text>
          </Card>
        ))}
      </Section>
      <Section
        title={t('designs.detail.testcases')}
        count={testCases.length}
        empty={t('designs.detail.noTestcases')}
      >
        <RowsInSight
          aria-label={t('designs.detail.testcases')}
          rows={testCases.map((testCase) => ({ key: testCase.id, testCase }))}
          estimateHeight={estimateCardHeight}
          renderRow={({ testCase }) => (
            <Box pb="xs">
              <SavedTestCaseCard
                testCase={testCase}
                path={`/projects/${projectId}/snapshots/${snapshotId}/testcases/${testCase.id}`}
                onOpen={openTestCase && (() => openTestCase(snapshotId, testCase.id))}
              />
            </Box>
          )}
        />
      </Section>
    </Stack>
  );
}

/**
 * The date is that of the snapshot, not of the design; the design's own dates stand below its
 * description.
 */
function SavedNotice({ snapshot }: Pick<SnapshotDesignDetail, 'snapshot'>) {
  const { t } = useTranslation();
  const { dateOf } = useSnapshotTexts();
  const { version, title, createdAt } = snapshot;
  return (
    <Alert color="violet" title={t('snapshots.designDetail.savedData')}>
      <span className="vostrel-snapshots__text">
        {versionText(version)} · {title} · {dateOf(createdAt)}
      </span>
    </Alert>
  );
}

/**
 * The fallback text depends on whether there was an address at all: with an imageUrl it says that
 * loading failed, without one that the design has no image. The null of the record becomes
 * undefined, because src doesn't accept null.
 */
function SavedImage({ design: { imageUrl, title } }: Pick<SnapshotDesignDetail, 'design'>) {
  const { t } = useTranslation();
  const missing = (
    <Card withBorder radius="md">
      <Text size="sm" c="dimmed" ta="center">
        {t(imageUrl ? 'designs.imageLoadFailed' : 'snapshots.designDetail.noImage')}
      </Text>
    </Card>
  );
  return (
    <FallbackImage
      className="vostrel-snapshots__saved-image"
      src={imageUrl ?? undefined}
      alt={title}
      fallback={missing}
    />
  );
}

/**
 * A description that is null or an empty string is replaced by a dimmed placeholder. The language
 * is worked out from the description itself, not from the placeholder, which is already in the
 * language of the interface.
 */
function SavedDescription({ design }: Pick<SnapshotDesignDetail, 'design'>) {
  const { t } = useTranslation();
  const { dateOf } = useSnapshotTexts();
  const { description, createdAt, updatedAt } = design;
  return (
    <Stack component="section" gap="xs">
      <Title order={3} size="h6">
        {t('designs.detail.description')}
      </Title>
      <Text
        size="sm"
        c={description ? undefined : 'dimmed'}
        className="vostrel-snapshots__text"
        lang={writtenLanguage(description ?? '')}
      >
        {description || t('snapshots.designDetail.noDescription')}
      </Text>
      <Text size="xs" c="dimmed">
        {t('snapshots.designDetail.createdAt', { date: dateOf(createdAt) })}
        <br />
        {t('snapshots.designDetail.updatedAt', { date: dateOf(updatedAt) })}
      </Text>
    </Stack>
  );
}

type SectionProps = { title: string; count: number; empty: string; children: ReactNode };

/**
 * The count decides what is shown, not the children: an element such as the list of test cases is
 * truthy even when it has no rows. Callers must therefore pass the length of the same list that
 * they draw. With a count of 0 the badge still shows 0, above the text for an empty list.
 */
function Section({ title, count, empty, children }: SectionProps) {
  return (
    <Stack component="section" gap="xs">
      <Group gap="xs">
        <Title order={3} size="h6">
          {title}
        </Title>
        <Badge variant="light" color="gray">
          {count}
        </Badge>
      </Group>
      {count > 0 ? (
        children
      ) : (
        <Text size="sm" c="dimmed">
          {empty}
        </Text>
      )}
    </Stack>
  );
}
