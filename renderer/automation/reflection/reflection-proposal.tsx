/*
 * Shows what a preview says would change: the record's status, the status version it expects, and
 * the old and new status of each step. Titles that the preview lacks are filled in from the test
 * case. If the preview can't be applied, a notice below the steps says so.
 */
import { Alert, Badge, Group, Text } from '@mantine/core';
import type { ReflectionPreview } from '../../core/data/mobile-runs/reflection-records.ts';
import type { ComparedTestCase } from '../../core/data/mobile-runs/test-case-snapshot.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { StatusChange } from './status-change.tsx';
import { stepName } from './step-name.ts';

/**
 * A status that isn't listed has no entry here and gets gray where the badge is drawn.
 */
const colors: Partial<Record<string, string>> = { PASSED: 'green', FAILED: 'red' };

type Props = {
  preview: ReflectionPreview;
  /** Names the steps that have no title. */
  testCase: ComparedTestCase | undefined;
};

/** What the record and its steps will say once the result is applied. */
export function ReflectionProposal({ preview, testCase }: Props) {
  const { t } = useTranslation();
  // Without a test case the Map is built from undefined, which gives an empty one, and untitled
  // steps then show their ids.
  const names = new Map(testCase?.steps.map((step) => [step.id, stepName(step)]));
  return (
    <section className="vostrel-desktop-reflection-review__proposal">
      <Group gap="sm">
        <Text fw={600}>
          <StatusChange {...preview} />
        </Text>
        <Text size="xs" c="dimmed">
          {t('desktopReflection.version', { version: String(preview.expectedRecordStatusVersion) })}
        </Text>
      </Group>
      <ol className="vostrel-desktop-reflection-review__steps">
        {preview.steps.map((step) => {
          // The || also passes over an empty title, while ?? handles an id that the map doesn't
          // hold. An untitled step s1 that the test case doesn't know is shown as s1.
          const name = step.title || (names.get(step.id) ?? step.id);
          return (
            <li key={step.id}>
              <Text size="sm" lang={writtenLanguage(name)}>
                {name}
              </Text>
              <Badge variant="light" color={colors[step.newStatus] ?? 'gray'}>
                <StatusChange {...step} />
              </Badge>
            </li>
          );
        })}
      </ol>
      {!preview.canApply && <Alert color="yellow">{t('desktopReflection.readOnly')}</Alert>}
    </section>
  );
}
