/*
 * Switches a drawer between the list of a snapshot's test cases and the one that was chosen. The
 * caller owns the choice as testCaseId, where null means the list; choosing a button sets it and
 * the back button clears it. SavedTestCases remembers the last choice beyond that, so that the
 * list can start at it and give its button the focus again. The heading is a separate component
 * that reads the same snapshot and test case through the same hooks.
 */
import { Alert, Stack, Text, UnstyledButton } from '@mantine/core';
import { useState } from 'react';
import { BackButton } from '../core/controls/pages/back-button.tsx';
import { useSnapshot, useSnapshotTestCase } from '../core/data/snapshots/snapshots.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { writtenLanguage } from '../core/language/written-language.ts';
import { DrawerHeading } from './drawer-heading.tsx';
import { SavedTestCaseRows } from './saved-test-case-rows.tsx';
import { SnapshotReading } from './snapshot-reading.tsx';
import { SnapshotStatusBadge } from './snapshot-status-badge.tsx';
import { SnapshotTestCaseContent } from './snapshot-test-case-content.tsx';
import { useSnapshotTexts, versionText } from './use-snapshot-texts.ts';

type Place = { projectId: string; snapshotId: string; testCaseId: string | null };

/**
 * Takes the best title at hand: that of the test case once it is read, before that the one from
 * the snapshot's list, and the general title if neither is there, as when nothing is chosen.
 */
export function SavedTestCasesHeading({ projectId, snapshotId, testCaseId }: Place) {
  const { t } = useTranslation();
  const { data: snapshot } = useSnapshot(projectId, snapshotId);
  const { data: chosen } = useSnapshotTestCase(projectId, snapshotId, testCaseId);
  const listed = snapshot?.testCases.find(({ id }) => id === testCaseId);
  const title = chosen?.testCase.title ?? listed?.title ?? t('snapshots.testCases.title');
  return <DrawerHeading eyebrow={t('snapshots.testCases.eyebrow')} title={title} />;
}

type Props = Place & { setTestCaseId: (id: string | null) => void };

/** The test cases of a snapshot, or the one that was chosen. */
export function SavedTestCases({ projectId, snapshotId, testCaseId, setTestCaseId }: Props) {
  const { t } = useTranslation();
  const [lastId, setLastId] = useState(testCaseId);
  // Setting state while rendering makes React render again at once, and the comparison keeps that
  // from repeating. Null is skipped on purpose: after opening "a" and going back, testCaseId is
  // null while lastId is still "a". The state lives here because the list is unmounted while a
  // test case is open.
  if (testCaseId && testCaseId !== lastId) setLastId(testCaseId);
  if (!testCaseId) {
    return (
      <TestCaseButtons
        projectId={projectId}
        snapshotId={snapshotId}
        lastId={lastId}
        onChoose={setTestCaseId}
      />
    );
  }
  return (
    <Stack align="stretch">
      <div>
        <BackButton label={t('snapshots.testCases.backToList')} onBack={() => setTestCaseId(null)} />
      </div>
      <ChosenTestCase projectId={projectId} snapshotId={snapshotId} testCaseId={testCaseId} />
    </Stack>
  );
}

/**
 * Place allows null for the id, but SavedTestCases draws this part just when a test case is
 * chosen.
 */
function ChosenTestCase({ projectId, snapshotId, testCaseId }: Place) {
  const { dateOf } = useSnapshotTexts();
  const query = useSnapshotTestCase(projectId, snapshotId, testCaseId);
  if (!query.data) return <SnapshotReading query={query} failure="snapshots.testCases.loadError" />;
  const { snapshot, testCase } = query.data;
  return (
    <>
      <Alert color="blue" title={testCase.title}>
        {versionText(snapshot.version)} · {dateOf(snapshot.createdAt)}
      </Alert>
      <SnapshotTestCaseContent testCase={testCase} />
    </>
  );
}

type ButtonsProps = {
  projectId: string;
  snapshotId: string;
  /** The test case that was open last; its button gets the focus. */
  lastId: string | null;
  onChoose: (id: string) => void;
};

/**
 * React calls a ref with the button when it is attached and with null when it is detached. The
 * function is declared outside the component because React calls a ref again whenever its identity
 * changes; an inline one would pull the focus back on every render.
 */
const takeFocus = (button: HTMLButtonElement | null) => button?.focus();

/**
 * The id that was open last serves twice: as the row that the list brings into sight, and to pick
 * the button that takes the focus. When it is null, as on first opening the list, no button takes
 * it.
 */
function TestCaseButtons({ projectId, snapshotId, lastId, onChoose }: ButtonsProps) {
  const query = useSnapshot(projectId, snapshotId);
  if (!query.data) return <SnapshotReading query={query} failure="snapshots.testCases.loadError" />;
  return (
    <SavedTestCaseRows testCases={query.data.testCases} currentId={lastId}>
      {({ id, title, sectionTitle, status }, tabIndex) => (
        <UnstyledButton
          ref={id === lastId ? takeFocus : undefined}
          tabIndex={tabIndex}
          className="vostrel-snapshots__case"
          onClick={() => onChoose(id)}
        >
          <span className="vostrel-snapshots__case-text">
            <span lang={writtenLanguage(title)}>{title}</span>
            {sectionTitle && (
              <Text span size="xs" c="dimmed" lang={writtenLanguage(sectionTitle)}>
                {sectionTitle}
              </Text>
            )}
          </span>
          <SnapshotStatusBadge status={status} />
        </UnstyledButton>
      )}
    </SavedTestCaseRows>
  );
}
