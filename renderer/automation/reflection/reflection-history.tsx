/*
 * Lists a run's reflections as cards, in the order in which the run holds them, with the status
 * change, the actor, the time and the attempt. A run without reflections renders nothing, not even
 * the heading. Actor names are looked up in the members that the caller passes in.
 */
import { Card, Text, Title } from '@mantine/core';
import type { MobileRun } from '../../core/data/mobile-runs/mobile-run-records.ts';
import type { ProjectMember } from '../../core/data/projects/project-records.ts';
import { formatMoment } from '../../core/language/format-moment.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { StatusChange } from './status-change.tsx';

type Props = { run: MobileRun; members: ProjectMember[] | null | undefined };

/** Who has put results of this run into records so far. */
export function ReflectionHistory({ run, members }: Props) {
  const { t, language } = useTranslation();
  // An entry without an actor id gets the text for a deleted actor. An id that isn't among the
  // members is shown as it is, which also happens while members is null or undefined, so the cards
  // don't have to wait for the names.
  const actorOf = (actorId: string | null | undefined) => {
    if (!actorId) return t('desktopReflection.deletedActor');
    return members?.find(({ userId }) => userId === actorId)?.user.name ?? actorId;
  };
  if (run.reflections.length === 0) return null;
  return (
    <section className="vostrel-desktop-reflection-review__history">
      <Title order={5} size="h6">
        {t('desktopReflection.history')}
      </Title>
      {run.reflections.map((entry) => (
        <Card key={entry.id} withBorder padding="sm">
          <Text size="sm" fw={600}>
            <StatusChange {...entry} />
          </Text>
          <Text size="sm">
            {actorOf(entry.actorId)} · {formatMoment(language, entry.createdAt)}
          </Text>
          <Text size="xs" c="dimmed">
            {run.id} / {entry.attemptId}
          </Text>
        </Card>
      ))}
    </section>
  );
}
