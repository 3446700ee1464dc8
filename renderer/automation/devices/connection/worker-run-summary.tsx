import { Button, Card, Text } from '@mantine/core';
import type { WorkerTask } from '../../../../shared/contracts/mobile-runs/mobile-run.ts';
import { parseWorkerTask } from '../../../core/data/computer/worker-task.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { writtenLanguage } from '../../../core/language/written-language.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';

type Props = {
  task: unknown;
  running: boolean;
  currentProjectId: string;
  onOpen: (task: WorkerTask) => void;
};

/** Says what the worker executes or executed last. */
export function WorkerRunSummary({ task, running, currentProjectId, onOpen }: Props) {
  const scope = useDesktopScope();
  const { t } = useTranslation();
  const run = parseWorkerTask(task, scope);
  if (!run) return null;
  const facts = [
    ['testcase', run.testCaseTitle],
    ['app', run.appId],
    ['appVersion', run.appVersion],
    ['scenarioVersion', run.scenarioVersion],
  ] as const;
  return (
    <Card withBorder className="vostrel-worker-run-summary__root">
      <Text fw={600}>{t(running ? 'desktopWorker.task.running' : 'desktopWorker.task.recent')}</Text>
      {facts.map(([name, value]) => (
        <Text key={name} size="sm">
          {t(`desktopWorker.task.${name}`)}:{' '}
          <span lang={writtenLanguage(`${value ?? ''}`)}>{value ?? t('desktopWorker.task.unknown')}</span>
        </Text>
      ))}
      {run.projectId !== currentProjectId && (
        <Text size="sm" c="dimmed">
          {t('desktopWorker.task.otherProject')}
        </Text>
      )}
      <div className="vostrel-worker-run-summary__action">
        <Button variant="default" size="xs" onClick={() => onOpen(run)}>
          {t('desktopWorker.task.open')}
        </Button>
      </div>
    </Card>
  );
}
