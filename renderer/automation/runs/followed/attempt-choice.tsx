/*
 * Renders a select of a run's attempts, with a note of who requested the shown one and which
 * attempt it repeats. The choice itself is held by the caller, which gets the new id through
 * onChange and passes the attempt back as shown.
 */
import { Text } from '@mantine/core';
import { SteadySelect } from '../../../core/controls/steady-select.tsx';
import type { MobileAttempt } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import type { ProjectMember } from '../../../core/data/projects/project-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { outcomeKey } from '../../words/code-words.ts';
import { executionFieldClasses } from '../execution-classes.ts';

type Props = {
  attempts: MobileAttempt[];
  shown: MobileAttempt;
  /**
   * Called with a real id only, as the select's null is filtered out.
   */
  onChange: (attemptId: string) => void;
  members: ProjectMember[] | null | undefined;
};

/** Which attempt of the run is shown, and how it came about. */
export function AttemptChoice({ attempts, shown, onChange, members }: Props) {
  const { t } = useTranslation();
  const { requestedById, retryOfAttemptId } = shown;
  // Falls back to the bare id while the members aren't loaded, or if the requester isn't among
  // them. Without an id the line is left out.
  const requester = members?.find(({ userId }) => userId === requestedById)?.user.name ?? requestedById;
  // Turns the id into a number for reading: a retry of the attempt with number 1 shows #1. If that
  // attempt isn't in the list, its id is shown instead.
  const source = attempts.find(({ id }) => id === retryOfAttemptId)?.attemptNumber ?? retryOfAttemptId;
  return (
    <div className="vostrel-desktop-exec__attempt-choice">
      <SteadySelect
        classNames={executionFieldClasses('attempt')}
        size="xs"
        label={t('desktopRun.attempt')}
        data={attempts.map(({ id, attemptNumber, status, verdict }) => ({
          value: id,
          label: `#${attemptNumber} (${t(outcomeKey(status))}, ${t(outcomeKey(verdict))})`,
        }))}
        value={shown.id}
        onChange={(id) => id && onChange(id)}
        allowDeselect={false}
      />
      <div>
        {requester && (
          <Text size="xs" c="dimmed">
            {t('desktopRun.attemptRequester')}: {requester}
          </Text>
        )}
        {source && (
          <Text size="xs" c="dimmed">
            {t('desktopRun.retrySource')}: #{source}
          </Text>
        )}
      </div>
    </div>
  );
}
