import { Text } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { BatchPlanEntry } from './runner-batch-planner.ts';

type Props = {
  plan: readonly BatchPlanEntry[];
  /** The chosen version of each record. */
  versions: Readonly<Record<string, string>>;
};

/** Names the test cases that keep a batch from starting, and those whose result may depend on the one before. */
export function BatchConcerns({ plan, versions }: Props) {
  const { t } = useTranslation();
  const named = plan.map((entry, index) => {
    const { id, testCase, testCaseId } = entry.record;
    const chosen = entry.versions.find((version) => version.id === versions[id]);
    return {
      name: `${index + 1}. ${testCase?.title ?? testCaseId}`,
      isMissing: entry.versions.length === 0,
      // Such a test doesn't restart the app, so it begins on whatever screen the last one ended.
      isContinued: chosen?.definition.startMode === 'CURRENT_STATE',
    };
  });
  const missing = named.filter(({ isMissing }) => isMissing).map(({ name }) => name);
  const continued = named.filter(({ isContinued }) => isContinued).map(({ name }) => name);
  return (
    <div className="vostrel-desktop-runner-batch__concerns">
      {missing.length > 0 && (
        <Text size="sm" c="red">
          {t('runnerBatch.withoutScenario', { titles: missing.join(', ') })}
        </Text>
      )}
      {continued.length > 0 && (
        <Text size="sm">{t('runnerBatch.presentState', { titles: continued.join(', ') })}</Text>
      )}
    </div>
  );
}
