/*
 * Shows a whole snapshot as a page: a header with version and counts, the scope it was saved with,
 * the large diagram, and the test cases. A single read by useSnapshot feeds all of these, and the
 * test cases' part reads the selected one by itself. Selection and navigation belong to the
 * caller, whose props are passed on to that part.
 */
import { Badge, Card, Group, Stack, Text, Title } from '@mantine/core';
import type { ReactNode } from 'react';
import { DetailHeader } from '../core/controls/pages/detail-header.tsx';
import { DetailPage } from '../core/controls/pages/detail-page.tsx';
import type { ProjectSnapshot } from '../core/data/snapshots/snapshot-records.ts';
import { useSnapshot } from '../core/data/snapshots/snapshots.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { writtenLanguage } from '../core/language/written-language.ts';
import { SnapshotDetailTestCases } from './snapshot-detail-test-cases.tsx';
import { SnapshotDiagramView } from './snapshot-diagram-view.tsx';
import { SnapshotReading } from './snapshot-reading.tsx';
import { useSnapshotTexts, versionText } from './use-snapshot-texts.ts';
import './snapshots.css';

type Props = {
  projectId: string;
  snapshotId: string;
  /**
   * Held by the caller, so that it can outlive this page's rendering; null means that no test case
   * is selected.
   */
  selectedTestCaseId: string | null;
  setSelectedTestCaseId: (id: string | null) => void;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
};

/** One snapshot in full. */
export function SnapshotDetail(props: Props) {
  const { projectId, snapshotId, navigate } = props;
  const { t } = useTranslation();
  const { savedBy } = useSnapshotTexts();
  const query = useSnapshot(projectId, snapshotId);
  const snapshot = query.data;
  // Shared by both headers below, so that the way back to the list works while the snapshot is
  // being read and after a failure as well.
  const toList = () => navigate(`/projects/${projectId}/snapshots`);
  // Until there is data, the page keeps its frame and shows a general title, as the snapshot's own
  // isn't known yet.
  if (!snapshot) {
    return (
      <DetailPage className="vostrel-snapshots">
        <DetailHeader title={t('snapshots.list.title')} onBack={toList} />
        <SnapshotReading query={query} failure="snapshots.detail.loadError" heights={[100, 320, 240]} />
      </DetailPage>
    );
  }
  return (
    <DetailPage className="vostrel-snapshots">
      <DetailHeader
        title={snapshot.title}
        onBack={toList}
        badges={
          <Badge color="violet" variant="light" tt="none">
            {versionText(snapshot.version)}
          </Badge>
        }
        description={`${savedBy(snapshot)} · ${t('snapshots.detail.readOnly')}`}
        actions={
          <>
            <CountBadge label={t('snapshots.count.designs')} count={snapshot.designCount} />
            <CountBadge label={t('snapshots.count.testCases')} count={snapshot.testCaseCount} />
          </>
        }
      />
      <Section title={t('snapshots.detail.scope')}>
        <Scope snapshot={snapshot} />
      </Section>
      <Section title={t('snapshots.diagram.title')}>
        <SnapshotDiagramView snapshot={snapshot} showImages />
      </Section>
      <SnapshotDetailTestCases {...props} testCases={snapshot.testCases} />
    </DetailPage>
  );
}

/**
 * An unknown count draws nothing, while 0 is a real count and gets its badge.
 */
function CountBadge({ label, count }: { label: string; count: number | undefined }) {
  if (count === undefined) return null;
  return (
    <Badge variant="light" color="gray" tt="none">
      {label} {count}
    </Badge>
  );
}

/**
 * Draws its children in any case; what to say when there is nothing to show is left to them, as
 * Scope and SnapshotDiagramView do.
 */
function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Card component="section" withBorder radius="md">
      <Stack gap="sm">
        <Title order={3} size="h5">
          {title}
        </Title>
        {children}
      </Stack>
    </Card>
  );
}

/** Older snapshots don't record which tags they were filtered by. */
const firstFormatWithScope = 4;

/**
 * The version of the format is checked before the tags, because an empty list means different
 * things. At version 3 it says nothing about a filter, so a text for older snapshots is shown; at
 * version 4 it means that no filter was set. The line with the counts is independent of this and
 * needs both of them: 0 and 0 are shown, but one unknown count hides the line.
 */
function Scope({ snapshot }: { snapshot: ProjectSnapshot }) {
  const { t } = useTranslation();
  const { schemaVersion, scope, designCount, testCaseCount } = snapshot;
  // A missing scope is treated like one without tags, so that the code below can rely on a list.
  const tags = scope?.filterTags ?? [];
  return (
    <>
      {schemaVersion < firstFormatWithScope ? (
        <Text size="sm" c="dimmed">
          {t('snapshots.detail.legacyScope')}
        </Text>
      ) : (
        <Group gap="xs">
          {tags.length === 0 && <Text size="sm">{t('snapshots.detail.noFilter')}</Text>}
          {tags.map(({ id, name }) => (
            <Badge key={id} color="blue" variant="light" tt="none" lang={writtenLanguage(name)}>
              {name}
            </Badge>
          ))}
        </Group>
      )}
      {designCount !== undefined && testCaseCount !== undefined && (
        <Text size="sm" c="dimmed">
          {t('snapshots.detail.scopeCounts', { designs: designCount, testCases: testCaseCount })}
        </Text>
      )}
    </>
  );
}
