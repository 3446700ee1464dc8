/*
 * Merges the ready devices passed in with this computer's virtual ones into one select, and adds
 * entries that install more and a guide for connecting a phone. The outer component turns scope,
 * platforms and context key into a React key; the inner one holds the state, so a changed key
 * discards it. A picked value goes straight to the caller or, for a virtual device, through a boot
 * that reports null first and the running device afterwards. The texts below the field follow the
 * same boot and inventory state.
 */
import { Anchor } from '@mantine/core';
import { useDisclosure } from '@mantine/hooks';
import { useEffect, useEffectEvent } from 'react';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { ConnectionGuide } from '../guide/connection-guide.tsx';
import { hostInstalls, hostRuns } from '../host-runs.ts';
import { useDeviceInstall } from '../virtual/use-device-install.ts';
import { useVirtualDevices } from '../virtual/use-virtual-devices.ts';
import { virtualIdOf } from './desktop-device-options.ts';
import type { DeviceOption } from './device-option.ts';
import { type DeviceFieldProps, DeviceSelect } from './device-select.tsx';
import { useDeviceOptions } from './use-device-options.ts';
import { type OnPrepared, useStartOnSelect } from './use-start-on-select.ts';

type ContextProps = DeviceFieldProps & {
  platform?: MobilePlatform;
  platforms?: MobilePlatform[];
  /** The devices that are ready. */
  data: DeviceOption[];
  value: string | null;
  onChange: (value: string | null) => void;
  onPrepared?: OnPrepared;
  /** False where the caller starts a chosen virtual device later. */
  startOnSelect?: boolean;
};

type Props = ContextProps & {
  /** Identifies what the device is chosen for; when it changes, the field starts afresh. */
  contextKey: string;
};

/** Chooses a device of this computer, and offers ways to connect or install one. */
export function DesktopDeviceSelect({ contextKey, ...props }: Props) {
  const scope = useDesktopScope();
  const { platform, platforms } = props;
  // What was started or has failed in one context must not show in the next.
  const context = [scope.serverUrl, scope.userId, platform, platforms, contextKey];
  // The key compares by content, so a caller may pass a new but equal `platforms` array on each
  // render without losing state. Going from ['android'] to ['ios'] gives another string and so a
  // fresh field.
  return <ContextDeviceSelect key={JSON.stringify(context)} {...props} />;
}

function ContextDeviceSelect({
  platform,
  platforms,
  data,
  value,
  onChange,
  onPrepared,
  startOnSelect = true,
  showSessionState = true,
  disabled = false,
  placeholder,
  error,
  ...field
}: ContextProps) {
  const { t } = useTranslation();
  const [isGuideOpen, guide] = useDisclosure();
  const install = useDeviceInstall();
  const { inventory, start: boot } = useVirtualDevices(!disabled);
  // Called whatever `startOnSelect` says, as hooks must be; when that is false, `pick` never calls
  // its `start`.
  const starting = useStartOnSelect({ boot, onPrepared, onChange });

  const considered = platforms ?? (platform ? [platform] : (['android', 'ios'] as const));
  // With both props given, `platform` narrows `platforms`: ['android', 'ios'] together with 'ios'
  // lets only ios devices through.
  const isConsidered = (device: { platform: MobilePlatform }) =>
    considered.includes(device.platform) && (!platform || device.platform === platform);
  const options = useDeviceOptions({
    inventory,
    ready: data,
    isConsidered,
    value,
    startOnSelect,
    showSessionState,
    disabled,
  });
  // While no real device is ready, the link to the guide also stands below the field, not just in
  // the list.
  const phones = data.filter((device) => device.isRealDevice && isConsidered(device));
  const canInstall = install !== null && !install.active && !install.pending;

  // A single device is chosen by itself, unless the user is waiting for a virtual one to start.
  const isOpen = !disabled && !starting.isStarting && !starting.hasFailed;
  // Counts the ready devices, not the stopped virtual ones: one phone beside a stopped emulator is
  // still chosen. A failed start holds this back until the next pick clears the failure.
  const only = isOpen && data.length === 1 ? data[0]?.value : undefined;
  // Calls the latest handler without being a dependency, so an inline `onChange` does not run the
  // effect again on each render.
  const choose = useEffectEvent(onChange);
  useEffect(() => {
    if (only && !value) choose(only);
  }, [only, value]);

  // The old failure is cleared before anything else, so its message does not outlive the next
  // choice. With `startOnSelect` false even a virtual device's value goes to the caller as it is.
  const pick = (picked: string) => {
    starting.forgetFailure();
    const virtualId = startOnSelect && virtualIdOf(picked);
    if (virtualId) starting.start(virtualId);
    else onChange(picked);
  };

  // A disabled field has not looked for devices yet.
  const hasNone = options.length === 0 && !disabled && !inventory.isLoading;

  // The first match wins: a running boot hides the note on missing tools, and that note hides the
  // general help.
  const help = () => {
    if (starting.isStarting) return t('deviceSelect.starting');
    if (inventory.data?.unavailable.some((name) => considered.includes(name))) {
      // On a computer that can't run ios, considering both platforms still gives the android text,
      // because ios does not count there.
      const isAndroidOnly = !considered.some((name) => name === 'ios' && hostRuns(name));
      return t(isAndroidOnly ? 'deviceSelect.androidSdkUnavailable' : 'deviceSelect.sdkUnavailable');
    }
    return t(startOnSelect ? 'deviceSelect.help' : 'deviceSelect.discoveryHelp');
  };
  // A failed start comes before a failed inventory, and both come before the caller's own error.
  const failure = () => {
    if (starting.hasFailed) return t('deviceSelect.failed');
    return inventory.isError ? t('deviceSelect.inventoryFailed') : error;
  };

  return (
    <div>
      <DeviceSelect
        {...field}
        data={options}
        value={value}
        onChange={pick}
        // What takes a Mac is shown, so that nobody looks for it elsewhere.
        actions={considered
          .filter((name) => hostInstalls(name) || !hostRuns(name))
          .map((name) => ({
            platform: name,
            label: t(hostRuns(name) ? `deviceSelect.add.${name}` : 'deviceSelect.macOnly'),
            disabled: disabled || starting.isStarting || !canInstall || !hostRuns(name),
            onSelect: () => install?.open(name),
          }))}
        helpAction={{ label: t('realDeviceGuide.trigger'), onSelect: guide.open }}
        showSessionState={showSessionState}
        disabled={disabled || starting.isStarting}
        loading={starting.isStarting}
        placeholder={hasNone ? t('deviceSelect.empty') : placeholder}
        description={help()}
        error={failure()}
      />
      {phones.length === 0 && (
        <Anchor component="button" type="button" size="xs" onClick={guide.open}>
          {t('realDeviceGuide.trigger')}
        </Anchor>
      )}
      <ConnectionGuide
        opened={isGuideOpen}
        onClose={guide.close}
        platforms={[...considered]}
        phones={phones}
      />
    </div>
  );
}
