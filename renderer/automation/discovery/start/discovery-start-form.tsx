/*
 * Lets the user pick a device and hands the matching choice to `onStart`. The picked value belongs
 * to the parent, and `targets.choose` turns it into a choice on each render. A start needs an
 * availability that permits it, a supported platform and no test run active on this computer.
 * Notices explain some of the obstacles, and a submit without a device marks the field instead of
 * starting.
 */
import { Button, Text, TextInput } from '@mantine/core';
import { useDidUpdate } from '@mantine/hooks';
import { type FormEvent, useRef, useState } from 'react';
import { DISCOVERY_ERRORS } from '../../../../shared/contracts/discovery/discovery-errors.ts';
import { isFocusLost } from '../../../core/controls/focus/is-focus-lost.ts';
import type { DiscoveryAvailability } from '../../../core/data/discovery/discovery-availability.ts';
import { DISCOVERY_MODEL_ID } from '../../../core/data/model-probes/model-probe.ts';
import { fieldClasses } from '../../../core/forms/field-classes.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { ActiveWorkerNotice } from '../../devices/connection/active-worker-notice.tsx';
import { isWorkerActive } from '../../devices/connection/is-worker-active.ts';
import { useWorkerState } from '../../devices/connection/use-worker-state.ts';
import { DesktopDeviceSelect } from '../../devices/select/desktop-device-select.tsx';
import { DiscoveryNotice } from '../discovery-notice.tsx';
import type { StartChoice } from './begin-discovery.ts';
import type { DiscoveryTargets } from './use-discovery-targets.ts';

type Props = {
  /**
   * While this is false, an active worker is neither reported nor does it hold up a start.
   */
  isShown: boolean;
  targets: DiscoveryTargets;
  availability: DiscoveryAvailability | undefined;
  /** The value of the device field. */
  value: string | null;
  /**
   * The form does not keep the picked value itself, so the parent has to pass it back as `value`.
   */
  onChange: (value: string | null) => void;
  /** The user has no right to start an exploration. */
  isReadOnly: boolean;
  /** The project has no app to explore. */
  lacksPrerequisite: boolean;
  /** No exploration can be started at the moment. */
  isBlocked: boolean;
  isStarting: boolean;
  onStart: (choice: StartChoice) => void;
};

/** Chooses the device on which the project's app is explored. */
export function DiscoveryStartForm({ targets, availability, value, isStarting, ...props }: Props) {
  const { t } = useTranslation();
  // Set by a submit without a choice. The error also requires that there still is none, so it
  // disappears when a choice turns up in another way.
  const [isMissing, setIsMissing] = useState(false);
  const { platforms, ready, lacksDevice } = targets;
  const choice = targets.choose(value);
  // Counts as supported while the choice or the availability is unknown, so the warning about the
  // platform does not appear too early. If only `ANDROID` is supported, an `IOS` choice makes this
  // false.
  const isSupported = !choice || !availability || availability.supportedPlatforms.includes(choice.platform);
  // Here an unknown availability does count against the start: undefined is not true, so the
  // button stays disabled until the availability has arrived.
  const canStart = availability?.canStart === true && isSupported;
  const isIdle = !props.isBlocked && !isStarting;
  const worker = useWorkerState(props.isShown);
  const isTestingHere = props.isShown && isWorkerActive(worker.state.data);

  // After a failed start the focus would be lost, as the start button was still busy when the dialog closed. The same
  // happens when the button that stops the test runs disappears.
  const button = useRef<HTMLButtonElement>(null);
  const mustWait = isStarting || isTestingHere;
  // Skips the first render, so showing the form does not move the focus. Later it acts only when
  // the waiting has ended, as a button that is busy or disabled could not take the focus, and only
  // if the focus is not already somewhere else.
  useDidUpdate(() => {
    if (!mustWait && isFocusLost()) button.current?.focus();
  }, [mustWait]);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Returns before the missing device is marked, so the field shows no new error while a start
    // is impossible anyway.
    if (!isIdle || !canStart || isTestingHere) return;
    // Also clears the mark of an earlier attempt once there is a choice.
    setIsMissing(!choice);
    if (choice) props.onStart(choice);
  };

  return (
    <form
      id="app-discovery-start-form"
      noValidate
      onSubmit={submit}
      className="vostrel-app-discovery-panel__fields"
    >
      {(props.isReadOnly || props.lacksPrerequisite) && (
        <DiscoveryNotice tone="warning">
          {t(`appDiscovery.ui.${props.isReadOnly ? 'readOnly' : 'prerequisite'}`)}
        </DiscoveryNotice>
      )}
      <DesktopDeviceSelect
        contextKey={JSON.stringify(platforms)}
        platforms={platforms.map((platform) => (platform === 'IOS' ? 'ios' : 'android'))}
        className="vostrel-app-discovery-panel__field"
        label={t('appDiscovery.ui.device')}
        data={ready}
        value={value}
        onChange={(picked) => {
          // Removes the error on any pick, so that a field cleared afterwards stays unmarked until
          // the next submit.
          setIsMissing(false);
          props.onChange(picked);
        }}
        startOnSelect={false}
        showSessionState={false}
        disabled={!isIdle || platforms.length === 0}
        error={isMissing && !choice && t('appDiscovery.ui.required')}
      />
      {lacksDevice && platforms.length > 0 && !props.isReadOnly && (
        <Text size="sm" className="vostrel-app-discovery-panel__form-help">
          {t('appDiscovery.ui.noDevice')}
        </Text>
      )}
      {!isSupported && (
        <DiscoveryNotice tone="warning" role="alert">
          {t('appDiscovery.ui.platformUnavailable')}
        </DiscoveryNotice>
      )}
      <TextInput
        readOnly
        classNames={fieldClasses('vostrel-app-discovery-panel__field')}
        label={t('appDiscovery.ui.model')}
        value={DISCOVERY_MODEL_ID}
      />
      {isTestingHere && (
        <DiscoveryNotice tone="warning">
          <Text size="sm">{t(DISCOVERY_ERRORS.DEVICE_BUSY)}</Text>
          <ActiveWorkerNotice />
        </DiscoveryNotice>
      )}
      <Button
        ref={button}
        type="submit"
        loading={isStarting}
        disabled={props.isBlocked || !canStart || isTestingHere || platforms.length === 0}
        className="vostrel-app-discovery-panel__action"
      >
        {t('appDiscovery.ui.start')}
      </Button>
    </form>
  );
}
