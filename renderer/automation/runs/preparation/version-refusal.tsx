/*
 * Warns when a version can't be run, using the records and offers that the preparation has already
 * looked up. It draws nothing while a runnable version is chosen or can still be chosen.
 */
import { Alert, Button } from '@mantine/core';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { RunPanelProps } from '../run-panel-props.ts';
import { isRunnable } from './run-offers.ts';
import type { RunPreparation } from './use-run-preparation.ts';

type Props = Pick<RunPanelProps, 'onOpenScenario'> & { preparation: RunPreparation };

/**
 * Says why a version can't be run, and leads to its editor. Where none can, nobody has to choose one before that.
 */
export function VersionRefusal({ preparation, onOpenScenario }: Props) {
  const { t } = useTranslation();
  const { choice, offers, reads } = preparation;
  // If nothing is chosen, one runnable offer is enough to stay silent. If there are offers and
  // none is runnable, the first one stands for them. With no offers this is undefined, and nothing
  // is shown.
  const version = preparation.version ?? (offers.versions.some(isRunnable) ? undefined : offers.versions[0]);
  if (!version || isRunnable(version)) return null;
  const { projectId, testCaseId } = choice;
  // The fallback for a version without a reason. It also hides the button, which needs a known
  // reason and the right to write.
  const reason = version.runEligibility?.reason ?? 'UNAVAILABLE';
  return (
    <Alert color="yellow" role="alert" className="vostrel-desktop-exec__eligibility">
      {t(`desktopRun.eligibility.${reason}`)}
      {reads.canWrite && reason !== 'UNAVAILABLE' && (
        <Button
          size="xs"
          variant="default"
          display="block"
          mt="xs"
          onClick={() => onOpenScenario({ projectId, testCaseId, versionId: version.id })}
        >
          {t('desktopRun.openMissing.scenario')}
        </Button>
      )}
    </Alert>
  );
}
