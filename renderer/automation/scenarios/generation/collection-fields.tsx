/*
 * Renders two ways to a collection of screens: capturing from a connected device, or picking one
 * that was collected before. Both choices are written through choose and read back from
 * work.choices, so the rest of the form sees them; only the missing-device error is kept here. A
 * capture goes through work.collect, and its progress, failure and leftover cleanup come back in
 * work.collection.
 */
import { Alert, Button, Group, Select, Text } from '@mantine/core';
import { useState } from 'react';
import { FailureAlert } from '../../../core/controls/states/failure-alert.tsx';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { ActiveWorkerNotice } from '../../devices/connection/active-worker-notice.tsx';
import { DesktopDeviceSelect } from '../../devices/select/desktop-device-select.tsx';
import { InspectorFailure } from '../../inspector/inspector-failure.tsx';
import type { ScenarioGenerationWork } from './use-scenario-generation.ts';

/** Collects the app's screens from a device, and chooses the collection that the scenario is written from. */
export function CollectionFields({ work }: { work: ScenarioGenerationWork }) {
  const { t, language } = useTranslation();
  // Set by a press of the capture button, not by an empty field, so the error doesn't greet a user
  // who hasn't tried yet.
  const [isDeviceMissing, setIsDeviceMissing] = useState(false);
  const { projectId, app, devices, agentReady, choices, choose, collection, mappings } = work;
  // The stored id may name a device that has left the list. The lookup then gives undefined, and a
  // press reports a missing device instead of capturing.
  const device = devices.find(({ deviceId }) => deviceId === choices.deviceId);
  // Holds back the device field and the capture button only. The collection select below depends
  // on isLocked alone, so an earlier collection can be chosen without a ready agent. Choosing one
  // also empties generationId, so the candidate shown before doesn't stay beside another
  // collection.
  const canCollect = !work.isLocked && agentReady;
  return (
    <>
      {!agentReady && <Alert color="orange">{t('scenarioGeneration.agentRequired')}</Alert>}
      <Text size="sm" c="dimmed">
        {t('scenarioGeneration.captureNotice')}
      </Text>
      <DesktopDeviceSelect
        contextKey={`${projectId}:${app.id}:generation`}
        platform="android"
        label={t('desktopRun.device')}
        data={devices.map(({ deviceId, platform, model, isRealDevice }) => ({
          value: deviceId,
          label: model ? `${model} (${deviceId})` : deviceId,
          deviceId,
          platform,
          isRealDevice,
        }))}
        value={choices.deviceId}
        onChange={(deviceId) => {
          // Without this, the error would stay beside a newly chosen device until the next press.
          setIsDeviceMissing(false);
          choose({ deviceId });
        }}
        disabled={!canCollect}
        error={isDeviceMissing && t('scenarioGeneration.required')}
      />
      <Group gap="sm">
        <Button
          variant="default"
          loading={collection.isBusy}
          disabled={!canCollect}
          onClick={() => {
            // Runs on each press and so both sets and clears the error: no device gives true and
            // no capture, a found device gives false and a capture.
            setIsDeviceMissing(!device);
            // The promise isn't awaited, as the view follows the capture through collection.isBusy
            // and collection.failure.
            if (device) void work.collect(device);
          }}
        >
          {t(work.mapping ? 'scenarioGeneration.append' : 'scenarioGeneration.capture')}
        </Button>
        <Text size="sm" role="status">
          {collection.isBusy && t('desktopInspector.capturing')}
        </Text>
      </Group>
      {devices.length === 0 && <Text size="sm">{t('scenarioGeneration.noDevice')}</Text>}
      {collection.failure !== undefined && (
        <>
          <InspectorFailure error={collection.failure} />
          <ActiveWorkerNotice />
        </>
      )}
      {collection.retryCleanup && (
        <FailureAlert
          action={t('scenarioGeneration.retryCleanup')}
          onAction={collection.retryCleanup}
          isBusy={collection.isBusy}
        >
          {t('scenarioGeneration.cleanup')}
        </FailureAlert>
      )}
      <Select
        label={t('scenarioGeneration.mapping')}
        placeholder={
          work.setup.isSuccess && mappings.length === 0 ? t('scenarioGeneration.noMapping') : undefined
        }
        data={mappings.map(({ id, appName, capturedAt }) => ({
          value: id,
          label: t('scenarioGeneration.mappingOption', {
            app: appName,
            date: formatMoment(language, capturedAt),
          }),
        }))}
        value={choices.mappingRef}
        onChange={(mappingRef) => choose({ mappingRef, generationId: '' })}
        clearable
        allowDeselect={false}
        // Within reach of the keyboard, as nothing else empties the field.
        clearButtonProps={{
          'aria-label': t('scenarioGeneration.clearMapping'),
          'aria-hidden': false,
          tabIndex: 0,
        }}
        disabled={work.isLocked}
        error={work.setup.isSuccess && choices.mappingRef && !work.mapping && t('scenarioGeneration.stale')}
      />
    </>
  );
}
