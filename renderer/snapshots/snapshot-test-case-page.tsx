/*
 * Shows one saved test case by reusing the detail view of current test cases in read-only form.
 * The query result passes through shownTestCase, which supplies the fields that the view expects,
 * and SavedNotice tells which snapshot the case belongs to. Going back leads to that snapshot with
 * the test case named in the query string.
 */
import { Alert, Badge, Group, Text } from '@mantine/core';
import type { SnapshotTestCase, SnapshotTestCaseDetail } from '../core/data/snapshots/snapshot-records.ts';
import { useSnapshotTestCase } from '../core/data/snapshots/snapshots.ts';
import type { TestCaseDetail } from '../core/data/test-cases/test-case-records.ts';
import type { UpdatedAt } from '../core/data/version-tokens.ts';
import { formatMoment } from '../core/language/format-moment.ts';
import { type Translate, useTranslation } from '../core/language/use-translation.ts';
import { TestCaseDetailView } from '../testcases/detail/test-case-detail-view.tsx';
import { DetailLoader } from '../testcases/pages/detail-content.tsx';
import { LoadFailure } from '../testcases/pages/load-failure.tsx';
import '../testcases/pages/test-case-pages.css';
import { savedStepDesigns } from './saved-step-designs.ts';
import { versionText } from './use-snapshot-texts.ts';

type Props = {
  projectId: string;
  snapshotId: string;
  testCaseId: string;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
};

/** A saved test case on a page of its own. */
export function SnapshotTestCasePage({ projectId, snapshotId, testCaseId, navigate }: Props) {
  const { t } = useTranslation();
  const query = useSnapshotTestCase(projectId, snapshotId, testCaseId);
  // Data comes first, so a case already read stays visible even if reading it again fails. Without
  // data, failureReason is set from the first failed attempt, before any retries have run out, and
  // until then the loader is shown.
  if (!query.data) {
    if (!query.failureReason) return <DetailLoader />;
    return <LoadFailure message="snapshots.testCases.loadError" query={query} />;
  }
  // The view gets the time of the snapshot, as the saved case itself supplies none here. In the
  // path back the id is encoded, because a character such as '&' would otherwise end the parameter
  // early.
  const { snapshot, testCase } = query.data;
  return (
    <div className="vostrel-testcase-pages__detail">
      <TestCaseDetailView
        testCase={{
          ...shownTestCase(projectId, testCase, snapshot.createdAt, t),
          path: `/projects/${projectId}/snapshots/${snapshotId}/testcases/${testCaseId}`,
        }}
        readOnly
        notice={<SavedNotice snapshot={snapshot} />}
        onNavigate={navigate}
        onBack={() =>
          navigate(
            `/projects/${projectId}/snapshots/${snapshotId}?testCaseId=${encodeURIComponent(testCaseId)}`,
          )
        }
      />
    </div>
  );
}

/**
 * For version 3 with the title 'Review' the first line reads 'v3 · Review', and the moment of
 * saving stands below it.
 */
function SavedNotice({ snapshot }: Pick<SnapshotTestCaseDetail, 'snapshot'>) {
  const { t, language } = useTranslation();
  return (
    <Alert color="violet">
      <Group gap="xs">
        <Badge color="violet" variant="light">
          {t('snapshots.detail.readOnly')}
        </Badge>
        <Text size="sm" className="vostrel-snapshots__text">
          {versionText(snapshot.version)} · {snapshot.title}
        </Text>
      </Group>
      <Text size="sm" mt={4}>
        {formatMoment(language, snapshot.createdAt)}
      </Text>
    </Alert>
  );
}

/** The saved record in the form in which the view of current test cases takes it. */
function shownTestCase(
  projectId: string,
  testCase: SnapshotTestCase,
  savedAt: string,
  t: Translate,
): TestCaseDetail {
  // The defaults replace only undefined, so an empty string passes through unchanged.
  const { sectionTitle, description = null, preconditions = null } = testCase;
  // The spread must come first so that the fields below it win. Both times are the moment at which
  // the snapshot was saved. The designs of the case stay empty because the links are listed with
  // each step, and the order of the steps is their index, counted from 0.
  return {
    ...testCase,
    projectId,
    description,
    preconditions,
    testCaseSectionId: null,
    testCaseSection: sectionTitle ? { id: '', title: sectionTitle } : null,
    creatorId: null,
    designs: [],
    displayOrder: 0,
    createdAt: savedAt,
    updatedAt: savedAt as UpdatedAt,
    steps: testCase.steps.map((step, displayOrder) => ({
      ...step,
      designs: savedStepDesigns(testCase, step).map(({ id, title, imageUrl, inScope }) => {
        // A design without a title gets a translated name. One in scope keeps its image; one out
        // of scope, such as 'Basket', becomes 'Basket (…)' with the translated mark in the
        // brackets, and its image is dropped.
        const name = title || t('snapshots.testCases.unavailableDesign');
        if (inScope) return { id, title: name, imageUrl };
        return { id, title: `${name} (${t('snapshots.testCases.outOfScope')})`, imageUrl: null };
      }),
      design: null,
      designId: null,
      displayOrder,
    })),
  };
}
