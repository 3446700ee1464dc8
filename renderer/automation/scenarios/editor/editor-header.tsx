/*
 * Draws the editor's heading with the save button and, below it, the notices that apply now. The
 * notices are worked out from the editor's state on each render, and the description is shown only
 * when there are none.
 */
import { Alert, Button, Text, Title } from '@mantine/core';
import { staysAbove } from '../../../core/controls/pages/stays-above.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { describeSaveFailure } from './describe-save-failure.ts';
import { element } from './steps/editor-classes.ts';
import type { ScenarioEditorState } from './use-scenario-editor.ts';

/**
 * The save button names its form by `formId`, so it submits that form without having to lie inside
 * it.
 */
type Props = { editor: ScenarioEditorState; formId: string };

/** The editor's title, save button and last outcome, which stay visible above a long scenario. */
export function EditorHeader({ editor, formId }: Props) {
  const isOnline = useOnlineStatus();
  const { t, language } = useTranslation();
  const { work, place, saving, failure, isInvalid, isBusy } = editor;
  // Compares the drafts by identity. The saved notice goes away as soon as the draft is another
  // object, even if its content is equal.
  const isSaved = !failure && !isInvalid && work.stored !== undefined && work.savedDraft === work.draft;
  const version = work.stored?.version.versionNumber ?? '';
  // Each text is a function, so that it is only made for an outcome that applies; otherwise
  // `describeSaveFailure` would also run without a failure.
  const outcomes: [boolean, color: string, text: () => string][] = [
    [!isOnline, 'orange', () => t('desktopRun.offline')],
    [place.access.rights?.canAuthor === false, 'orange', () => t('desktopWorkspace.readOnly')],
    [isInvalid, 'orange', () => t('desktopScenario.invalid')],
    [Boolean(failure), 'red', () => describeSaveFailure(failure, language)],
    [saving.hasCleanupFailed, 'red', () => t('desktopInspector.cleanupFailed')],
    [isSaved, 'green', () => t('desktopScenario.saved', { version })],
  ];
  // Keeps the order of the list, and several can apply together: being offline after a failed save
  // gives an orange notice, then a red one.
  const notices = outcomes.flatMap(([applies, color, text]) => (applies ? [[color, text()] as const] : []));
  // The outcome element stays on the page while it is empty, because screen readers reliably
  // announce changes only in a live region that was already there.
  return (
    <header {...staysAbove} className={element('header')}>
      <div className={element('heading')}>
        <Title order={2} size="h3">
          {t('desktopScenario.title')}
        </Title>
        <Button
          type="submit"
          form={formId}
          loading={isBusy}
          disabled={!place.isReady}
          aria-keyshortcuts="Control+S Meta+S"
          // Ignores the second click of a double click.
          onClick={(event) => event.detail > 1 && event.preventDefault()}
        >
          {t('desktopScenario.save')}
        </Button>
      </div>
      {/* Replaces the description, so that the fields below don't move. */}
      <div className={element('outcome')} aria-live="polite">
        {notices.map(([color, text]) => (
          <Alert key={text} py={6} color={color}>
            {text}
          </Alert>
        ))}
      </div>
      {notices.length === 0 && (
        <Text size="sm" c="dimmed" className={element('description')}>
          {t('desktopScenario.description')}
        </Text>
      )}
    </header>
  );
}
