/*
 * Lists the designs linked to a test case in groups: first those of a snapshot's case as a whole,
 * if given, then one group for each step that has designs. Each design becomes a DesignCard, which
 * leads to the design's workspace page through onNavigate unless the list is read-only.
 */
import { Badge, Text, Title } from '@mantine/core';
import type { DesignRef, TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignCard } from './design-card.tsx';

/** A test case as a project snapshot keeps it also names the designs linked to it as a whole. */
export type ShownTestCase = TestCaseDetail & {
  snapshotDesigns?: DesignRef[];
  /** The path of its page, given only when that isn't the present test case's page. */
  path?: string;
};

/**
 * With readOnly the cards get no onOpen and so are plain boxes instead of buttons.
 */
type Props = { testCase: ShownTestCase; onNavigate: (path: string) => void; readOnly?: boolean };

export function ConnectedDesignsList({ testCase, onNavigate, readOnly = false }: Props) {
  const { t } = useTranslation();
  // Steps are numbered before those without designs are dropped, so that each keeps its true
  // number: designs on steps 1 and 3 appear under 1 and 3, not 1 and 2. The group of the case has
  // no number, and by that the markup knows to leave out its badge.
  const groups = [
    ...(testCase.snapshotDesigns
      ? [{ id: 'case', title: t('snapshots.testCases.caseDesigns'), designs: testCase.snapshotDesigns }]
      : []),
    ...testCase.steps
      .map((step, index) => ({ ...step, number: index + 1 }))
      .filter(({ designs }) => designs.length > 0),
  ];
  // Both ids are encoded, so that a special character in them can't change the structure of the
  // path.
  const open = ({ id }: DesignRef) =>
    onNavigate(`/projects/${encodeURIComponent(testCase.projectId)}/workspace/${encodeURIComponent(id)}`);

  // A step with a title has its bare number in a round badge beside it; without one the badge
  // spells out the step, as nothing else would name the group.
  return (
    <section className="vostrel-testcase-connected-designs">
      <Title order={3} size="h5">
        {t('testcases.detail.connectedDesigns')}
      </Title>
      {groups.length === 0 && (
        <Text size="sm" c="dimmed" fs="italic">
          {t('testcases.detail.noConnectedDesigns')}
        </Text>
      )}
      {groups.map((group) => (
        <div key={group.id}>
          <div className="vostrel-testcase-connected-designs__group">
            {'number' in group && (
              <Badge variant="light" color="gray" circle={Boolean(group.title)}>
                {group.title
                  ? group.number
                  : t('testcases.aiAnalysis.mapping.step', { number: group.number })}
              </Badge>
            )}
            {group.title}
          </div>
          <div className="vostrel-testcase-detail-view__designs">
            {group.designs.map((design) => (
              <DesignCard
                key={design.id}
                design={design}
                onOpen={readOnly ? undefined : () => open(design)}
              />
            ))}
          </div>
        </div>
      ))}
    </section>
  );
}
