/*
 * Sums up one snapshot as a card: version, title, who saved it, its diagram, and buttons that lead
 * on. The card keeps no state of its own; the selected design comes in as a prop, and each action
 * goes back to the caller through a callback. Its buttons look the same on every card, so their
 * aria-labels add the snapshot's title.
 */
import { Badge, Button, Card, Group, Stack, Text, Title } from '@mantine/core';
import { useReturnFocus } from '../core/controls/focus/remembered-screens.tsx';
import type { ProjectSnapshotSummary } from '../core/data/snapshots/snapshot-records.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { writtenLanguage } from '../core/language/written-language.ts';
import { SnapshotDiagramView } from './snapshot-diagram-view.tsx';
import { useSnapshotTexts, versionText } from './use-snapshot-texts.ts';

type Props = {
  snapshot: ProjectSnapshotSummary;
  /**
   * Null when no design of this card is selected.
   */
  selectedDesignId: string | null;
  onOpen: () => void;
  /**
   * Receives the bare id, since SnapshotDiagramView takes it out of the design that was selected.
   */
  onSelectDesign: (designId: string) => void;
  onShowTestCases: () => void;
};

export function SnapshotCard({ snapshot, selectedDesignId, onOpen, onSelectDesign, onShowTestCases }: Props) {
  const { t } = useTranslation();
  const { savedBy } = useSnapshotTexts();
  const { title, version, isLatest, testCaseCount } = snapshot;
  // Keyed by the snapshot's id, so that the open buttons of several cards in a list are told
  // apart. The ref has to stay on the button that opens the snapshot.
  const openButton = useReturnFocus<HTMLButtonElement>(snapshot.id);
  // The count may be unknown, which isn't the same as 0. With undefined the button is drawn with a
  // general label, with 12 the label includes the 12, and with 0 the button further down is left
  // out, as there would be nothing to show.
  const testCasesLabel =
    testCaseCount === undefined
      ? t('snapshots.count.testCases')
      : t('snapshots.testCases.open', { count: testCaseCount });
  return (
    <Card component="article" withBorder radius="md" aria-label={title}>
      <Stack gap="sm">
        <Group justify="space-between" align="flex-start" wrap="nowrap">
          <Stack gap={4} miw={0}>
            <Group gap="xs">
              <Badge color="violet" variant="light" tt="none">
                {versionText(version)}
              </Badge>
              {isLatest && (
                <Badge color="green" variant="light">
                  {t('snapshots.list.latest')}
                </Badge>
              )}
            </Group>
            <Title order={3} size="h5" className="vostrel-snapshots__text" lang={writtenLanguage(title)}>
              {title}
            </Title>
            <Text size="sm" c="dimmed">
              {savedBy(snapshot)}
            </Text>
          </Stack>
          <Button
            ref={openButton}
            variant="default"
            size="xs"
            flex="none"
            aria-label={`${t('snapshots.detail.open')}: ${title}`}
            onClick={onOpen}
          >
            {t('snapshots.detail.open')}
          </Button>
        </Group>
        <section className="vostrel-snapshots__flow">
          <Title order={4} size="h6" mb="xs">
            {t('snapshots.diagram.title')}
          </Title>
          <SnapshotDiagramView
            snapshot={snapshot}
            selectedDesignId={selectedDesignId}
            onSelectDesign={onSelectDesign}
          />
        </section>
        {testCaseCount !== 0 && (
          <Button
            variant="default"
            size="xs"
            className="vostrel-snapshots__cases"
            aria-label={`${testCasesLabel}: ${title}`}
            onClick={onShowTestCases}
          >
            {testCasesLabel}
          </Button>
        )}
      </Stack>
    </Card>
  );
}
