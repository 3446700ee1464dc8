import type { DiagnosticsReply } from '../../../../shared/contracts/devices/runner-diagnostics.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import type { Translate } from '../../../core/language/use-translation.ts';

export type RuntimeState = 'checking' | 'unknown' | 'ready' | 'missing';

type RuntimeCheck = {
  id: 'adb' | 'appium' | 'uiautomator2' | 'xcuitest';
  /** Undefined while it is unknown. */
  isReady: (diagnostics: DiagnosticsReply) => boolean | undefined;
  detail: (state: 'ready' | 'missing', diagnostics: DiagnosticsReply, t: Translate) => string;
  /** The platform for which the engine is prepared when this is missing. */
  preparedFor?: MobilePlatform;
};

const driverDetail: RuntimeCheck['detail'] = (state, _, t) =>
  t(state === 'ready' ? 'desktopDiagnostics.driverReady' : 'desktopDiagnostics.driverMissing');

/** What this computer needs before it can automate a phone. Each entry needs the ones before it. */
export const runtimeChecks: RuntimeCheck[] = [
  {
    id: 'adb',
    isReady: ({ adbAvailable }) => adbAvailable,
    detail: (state, { adbVersion }, t) =>
      state === 'ready'
        ? t('desktopDiagnostics.installedVersion', {
            version: adbVersion ?? t('desktopDiagnostics.unknownVersion'),
          })
        : t('desktopDiagnostics.adbMissing'),
  },
  {
    id: 'appium',
    isReady: ({ appiumRunning }) => appiumRunning,
    detail: (state, { appiumVersion }, t) =>
      state === 'ready'
        ? t('desktopDiagnostics.runningVersion', {
            version: appiumVersion ?? t('desktopDiagnostics.unknownVersion'),
          })
        : t('desktopDiagnostics.serverStopped'),
    preparedFor: 'android',
  },
  {
    id: 'uiautomator2',
    isReady: ({ appiumDrivers }) => appiumDrivers.android,
    detail: driverDetail,
    preparedFor: 'android',
  },
  {
    id: 'xcuitest',
    isReady: ({ appiumDrivers }) => appiumDrivers.ios,
    detail: driverDetail,
    preparedFor: 'ios',
  },
];
