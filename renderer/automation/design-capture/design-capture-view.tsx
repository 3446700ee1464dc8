import { Alert, Button, Text } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DeviceScreen } from './device-screen.tsx';
import { SavedScreens } from './saved-screens.tsx';
import { ScreenSaveForm, type ScreenSaveFormProps } from './screen-save-form.tsx';
import { useFirstFocus } from './use-first-focus.ts';

type Props = ScreenSaveFormProps & { onRestart: () => void; onFinish: () => void };

/** The device's live screen, and beside it the form that saves it as designs. */
export function DesignCaptureView({ onRestart, onFinish, ...form }: Props) {
  const { t } = useTranslation();
  const { capture, saving } = form;
  const view = useFirstFocus<HTMLDivElement>();
  return (
    <div ref={view} className="vostrel-desktop-design-capture__columns">
      <DeviceScreen {...capture} />
      <div className="vostrel-desktop-design-capture__side">
        {capture.phase === 'ended' ? (
          <EndNotice onRestart={onRestart} />
        ) : (
          <Text size="sm">{t('designCapture.liveHelp')}</Text>
        )}
        <ScreenSaveForm {...form} />
        <SavedScreens screens={saving.saved} />
        <Button
          variant="default"
          disabled={saving.isSaving}
          onClick={onFinish}
          className="vostrel-desktop-design-capture__finish"
        >
          {t('designCapture.finish')}
        </Button>
      </div>
    </div>
  );
}

function EndNotice({ onRestart }: { onRestart: () => void }) {
  const { t } = useTranslation();
  const view = useFirstFocus<HTMLDivElement>();
  return (
    <div ref={view}>
      {/* The end of the session disables the field that had the focus. Here, keys that are still pressed do nothing. */}
      <Alert color="yellow" data-autofocus tabIndex={-1}>
        {t('designCapture.ended')}
        <Button variant="default" size="xs" mt="sm" display="block" onClick={onRestart}>
          {t('designCapture.restart')}
        </Button>
      </Alert>
    </div>
  );
}
