/*
 * Lets the user choose a ready device for an app, take a picture of its screen and pick elements
 * in it. The hook useInspectorCapture holds the capture: start leads its state from none through
 * capturing to captured, and drop leads back to none. The panel renders from that state, and drops
 * the capture when another device is chosen, when the chosen one is no longer eligible or when the
 * picker finds the capture broken. The parent follows along through callbacks, and by passing
 * onTarget it decides that the device stays held after the picture is taken.
 */
import { Button, Stack, Text } from '@mantine/core';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useAnnouncement } from '../../core/controls/news/use-announcement.ts';
import type { MobileApp } from '../../core/data/mobile-apps/mobile-app.ts';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ActiveWorkerNotice } from '../devices/connection/active-worker-notice.tsx';
import { useEngineInstallation } from '../devices/engine/use-engine-installation.tsx';
import { platformNames } from '../devices/platform-names.ts';
import { DesktopDeviceSelect } from '../devices/select/desktop-device-select.tsx';
import { CaptureAge } from './capture-age.tsx';
import { ElementPicker } from './element-picker.tsx';
import type { PickedTarget } from './element-target.ts';
import { InspectorFailure } from './inspector-failure.tsx';
import './inspector.css';
import { useDevices } from '../../core/data/computer/use-devices.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { useInspectorCapture } from './use-inspector-capture.ts';

type Props = {
  app: MobileApp | null;
  className?: string;
  /**
   * Called with a picked element. Where it is given, the capture stays open on the device so that the element can be
   * checked there.
   */
  onTarget?: (target: PickedTarget) => void;
  /**
   * Called with the capture that is open on the device, and with undefined once it is closed: then its elements can't
   * be saved any more.
   */
  onCaptureChange?: (captureId: string | undefined) => void;
  disabled?: boolean;
  onBusyChange?: (isBusy: boolean) => void;
};

/**
 * An app names its platform in capitals and a device in small letters; this map makes the two
 * comparable.
 */
const devicePlatforms = { ANDROID: 'android', IOS: 'ios' } as const;
const nobody = () => {};

/** Takes a picture of an app's screen and lets elements be picked on it. */
export function InspectorCapturePanel({
  app,
  className,
  onTarget,
  onCaptureChange = nobody,
  disabled = false,
  onBusyChange = nobody,
}: Props) {
  const { devices } = useDevices();
  const isOnline = useOnlineStatus();
  const { t } = useTranslation();
  const { installEngine, installationDialog } = useEngineInstallation('capture');
  const { state, start, drop } = useInspectorCapture();
  const [deviceId, setDeviceId] = useState<string | null>(null);
  const platform = app ? devicePlatforms[app.platform] : undefined;
  // For an ANDROID app, a device is left out when it is an 'ios' one or has a status other than
  // READY. Without an app, platform is undefined and no device matches.
  const eligible = devices.filter((known) => known.status === 'READY' && known.platform === platform);
  // Looked up at each render, so it turns undefined as soon as the device is no longer eligible,
  // though deviceId still holds its id.
  const device = eligible.find((known) => known.deviceId === deviceId);
  const isCapturing = state.phase === 'capturing';
  const capture = state.phase === 'captured' ? state.capture : undefined;

  // The phase is also 'none' before the first capture, after a plain drop() and when the user
  // refuses; none of these carries a failure.
  const hasFailed = state.phase === 'none' && state.failure !== undefined;
  const standing = t(isCapturing ? 'desktopInspector.capturing' : 'desktopInspector.empty');
  // The failure is read out by itself.
  useAnnouncement(hasFailed ? undefined : capture ? t('desktopInspector.captured') : standing);

  useReportedFlag(isCapturing, onBusyChange);
  // Stays undefined without onTarget, even while a picture is shown, as the device isn't held
  // then.
  const openCaptureId = onTarget && capture?.captureId;
  // Keeps the callback out of the effect's dependencies. Otherwise a parent that passes a new
  // function with each render would be told undefined and then the same id again each time.
  const tellCapture = useEffectEvent(onCaptureChange);
  useEffect(() => {
    tellCapture(openCaptureId);
    // Runs before the next id is told and on unmounting, so the parent never keeps the id of a
    // closed capture. It may hear undefined twice in a row.
    return () => tellCapture(undefined);
  }, [openCaptureId]);
  // A null id means that nothing was chosen yet, which is no reason to drop anything.
  const isDeviceGone = deviceId !== null && !device;
  useEffect(() => {
    // Works during a running capture too: drop aborts its signal, and a result that still arrives
    // is not put into the state.
    if (isDeviceGone) drop();
  }, [isDeviceGone, drop]);

  const startRow = useRef<HTMLDivElement>(null);

  return (
    <Stack className={['vostrel-desktop-inspector', className].filter(Boolean).join(' ')}>
      <Text size="sm" fw={app ? 600 : undefined} c={app ? undefined : 'dimmed'}>
        {app && platform ? `${app.name} (${platformNames[platform]})` : t('desktopInspector.appRequired')}
      </Text>
      <DesktopDeviceSelect
        contextKey={app?.id ?? ''}
        platform={platform}
        label={t('desktopInspector.device')}
        placeholder={t('desktopWorker.chooseDevice')}
        data={eligible.map((known) => ({
          value: known.deviceId,
          label: `${known.model ?? known.deviceId} (${platformNames[known.platform]})`,
          deviceId: known.deviceId,
          platform: known.platform,
          isRealDevice: known.isRealDevice,
        }))}
        value={deviceId}
        onChange={(chosen) => {
          setDeviceId(chosen);
          // The picture, or the failure, belongs to the device chosen before.
          drop();
        }}
        disabled={isCapturing || disabled || !app}
      />
      <div ref={startRow} tabIndex={-1} className="vostrel-desktop-inspector__start">
        <Button
          loading={isCapturing}
          disabled={disabled || !device || !isOnline}
          onClick={() => {
            // Needs no await or catch, as start turns its failures into state.
            if (app && device) void start({ app, device, staysOpen: onTarget !== undefined, installEngine });
          }}
        >
          {t('desktopInspector.capture')}
        </Button>
        {capture ? (
          <CaptureAge {...capture} />
        ) : (
          <Text size="sm" c="dimmed">
            {standing}
          </Text>
        )}
      </div>
      {app && !device && !disabled && <Text size="sm">{t('desktopInspector.deviceRequired')}</Text>}
      {hasFailed && (
        <>
          <InspectorFailure error={state.failure} />
          <ActiveWorkerNotice onStopped={() => drop()} />
        </>
      )}
      {capture && (
        <ElementPicker
          key={capture.captureId}
          capture={capture}
          onTarget={onTarget}
          onBroken={() => drop()}
          onFocusLost={() => startRow.current?.focus({ preventScroll: true })}
          disabled={disabled}
        />
      )}
      {installationDialog}
    </Stack>
  );
}
