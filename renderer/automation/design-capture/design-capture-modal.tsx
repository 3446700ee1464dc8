import { useState } from 'react';
import { AppModal } from '../../core/controls/dialogs/app-modal.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignCaptureView } from './design-capture-view.tsx';
import './design-capture.css';
import { useEngineInstallation } from '../devices/engine/use-engine-installation.tsx';
import { type ChosenDevice, DeviceChoiceForm } from './device-choice-form.tsx';
import { useCaptureSession } from './use-capture-session.ts';
import { useScreenSaving } from './use-screen-saving.ts';

type DesignCaptureProps = {
  projectId: string;
  onClose: () => void;
};

/** Opens the project's app on a device, and saves screens that the user opens there as designs. */
export function DesignCaptureModal({ opened = true, ...props }: DesignCaptureProps & { opened?: boolean }) {
  const { t } = useTranslation();
  return (
    <AppModal
      opened={opened}
      onClose={props.onClose}
      title={t('designCapture.title')}
      closeOnClickOutside={false}
      size="auto"
      className="vostrel-desktop-design-capture"
    >
      <DesignCapture {...props} />
    </AppModal>
  );
}

/** Mounted anew with each opening of the dialog; closing it releases the device. */
function DesignCapture({ projectId, onClose }: DesignCaptureProps) {
  const { t } = useTranslation();
  const { installEngine, installationDialog } = useEngineInstallation('capture');
  const { state, start, leave } = useCaptureSession(installEngine);
  const saving = useScreenSaving(projectId);
  const [chosen, setChosen] = useState<ChosenDevice>({ deviceId: null });
  /** Undefined until the user types a name; meanwhile a numbered name is offered. */
  const [title, setTitle] = useState<string>();
  const [tagIds, setTagIds] = useState<string[]>([]);

  if (state.phase === 'live' || state.phase === 'ended') {
    return (
      <DesignCaptureView
        projectId={projectId}
        capture={state}
        saving={saving}
        title={title ?? t('designCapture.defaultTitle', { index: saving.saved.length + 1 })}
        onTitleChange={setTitle}
        tagIds={tagIds}
        onTagsChange={setTagIds}
        onRestart={leave}
        onFinish={onClose}
      />
    );
  }
  return (
    <>
      <DeviceChoiceForm
        projectId={projectId}
        chosen={chosen}
        onChoose={setChosen}
        isStarting={state.phase === 'starting'}
        failure={state.phase === 'select' ? state.failure : undefined}
        cancelLabel={t(saving.saved.length > 0 ? 'designCapture.finish' : 'common.cancel')}
        onCancel={onClose}
        onStart={(choice) => {
          saving.forgetFailure();
          start(choice);
        }}
      />
      {installationDialog}
    </>
  );
}
