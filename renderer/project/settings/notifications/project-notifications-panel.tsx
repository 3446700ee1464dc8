/*
 * Shows whether a project has a chat webhook and lets it be added, replaced or removed. Without
 * one the entry field stands in the panel itself; with one there are two buttons, and replacing
 * happens in a dialog. All three ways end in the same store function, whose answer tells the entry
 * whether to clear its field.
 */
import { Badge, Button, Group } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { useRef } from 'react';
import { isFocusLost } from '../../../core/controls/focus/is-focus-lost.ts';
import type { Project } from '../../../core/data/projects/project-records.ts';
import { useUpdateProject } from '../../../core/data/projects/projects.ts';
import { awaitSuccess } from '../../../core/forms/await-success.ts';
import { SettingsSection } from '../../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useKeptPlace } from '../../../core/session/kept-work.ts';
import './slack-webhook.css';
import { SlackWebhookDialog } from './slack-webhook-dialog.tsx';
import { SlackWebhookEntry } from './slack-webhook-entry.tsx';

type Props = { project: Project };

/** Connects the project to a channel of the team's chat. The service tells only whether it is connected. */
export function ProjectNotificationsPanel({ project }: Props) {
  const { t } = useTranslation();
  const { mutateAsync: update, isPending } = useUpdateProject();
  const [isChanging, setIsChanging] = useKeptPlace('webhook dialog', false);
  // Wraps whichever controls are shown and stays in place when they are swapped, so it can take
  // the focus. Its tabIndex of -1 allows that from code without adding a stop for the Tab key.
  const controls = useRef<HTMLDivElement>(null);
  // A missing value counts as not connected, since nothing but true passes.
  const isConfigured = project.slackWebhookConfigured === true;

  // An address stores that address and null removes the stored one. Resolves to false when the
  // update fails, which leaves the dialog open and the typed address in its field.
  const store = async (slackWebhookUrl: string | null) => {
    if (!(await awaitSuccess(update({ seen: project, change: { slackWebhookUrl } })))) return false;
    // Also runs after a first address or a removal, where the dialog is already closed and this
    // changes nothing.
    setIsChanging(false);
    const message = slackWebhookUrl === null ? 'settings.slack.removed' : 'settings.slack.saved';
    notifications.show({ color: 'green', message: t(message) });
    // The pressed button may be about to disappear. Whoever types elsewhere by now goes on there.
    const isHere = isFocusLost() || controls.current?.contains(document.activeElement);
    // After a removal, for example, the two buttons give way to the entry field. Focusing the
    // wrapper keeps keyboard users at this spot instead of at the top of the page.
    if (isHere) controls.current?.focus();
    return true;
  };

  return (
    <SettingsSection
      title={t('settings.slack.title')}
      description={t('settings.slack.help')}
      badge={
        <Badge variant="light" color={isConfigured ? 'green' : 'gray'}>
          {t(isConfigured ? 'settings.slack.configured' : 'settings.slack.notConfigured')}
        </Badge>
      }
    >
      <div ref={controls} tabIndex={-1} className="vostrel-slack-webhook__controls">
        {isConfigured ? (
          <Group gap="xs">
            <Button variant="default" size="xs" disabled={isPending} onClick={() => setIsChanging(true)}>
              {t('settings.slack.change')}
            </Button>
            <Button
              color="red"
              variant="outline"
              size="xs"
              loading={isPending}
              onClick={() => void store(null)}
            >
              {t('settings.slack.remove')}
            </Button>
          </Group>
        ) : (
          <SlackWebhookEntry
            projectId={project.id}
            action={t('settings.integrationSave')}
            isSaving={isPending}
            onSave={store}
          />
        )}
      </div>
      <SlackWebhookDialog
        projectId={project.id}
        opened={isChanging}
        isSaving={isPending}
        onSave={store}
        onClose={() => setIsChanging(false)}
      />
    </SettingsSection>
  );
}
