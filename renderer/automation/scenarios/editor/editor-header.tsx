import { Alert, Button, Title } from '@mantine/core';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { describeSaveFailure } from './describe-save-failure.ts';
import { element } from './editor-classes.ts';
import type { ScenarioEditor } from './use-scenario-editor.ts';

type Props = { editor: ScenarioEditor; formId: string; isOnline: boolean };

/** Stays in sight above long scenarios, with what came of the last save. */
export function EditorHeader({ editor, formId, isOnline }: Props) {
  const { t, language } = useTranslation();
  const { work, place, saving, failure, isInvalid, isBusy } = editor;
  const isSaved = work.stored !== undefined && work.savedDraft === work.draft;
  return (
    <header className={element('header')}>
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
        >
          {t('desktopScenario.save')}
        </Button>
      </div>
      <div className={element('outcome')} aria-live="polite">
        {!isOnline && <Alert color="orange">{t('desktopRun.offline')}</Alert>}
        {isInvalid && <Alert color="orange">{t('desktopScenario.invalid')}</Alert>}
        {Boolean(failure) && <Alert color="red">{describeSaveFailure(failure, language)}</Alert>}
        {saving.hasCleanupFailed && <Alert color="red">{t('desktopInspector.cleanupFailed')}</Alert>}
        {isSaved && (
          <Alert color="green">
            {t('desktopScenario.saved', { version: work.stored?.version.versionNumber ?? '' })}
          </Alert>
        )}
      </div>
    </header>
  );
}
