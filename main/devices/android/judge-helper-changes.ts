import type { HelperCleanupItem } from '../../../shared/contracts/devices/android-helpers.ts';
import {
  findHelper,
  HELPER_APP_OPS,
  HELPER_GLOBAL_SETTINGS,
  HELPER_NOTIFICATION_LISTENER,
  HELPER_RUNTIME_PERMISSIONS,
  type HelperPackage,
  type HelperSnapshot,
  settingsHelper,
} from './helper-snapshot.ts';

/** A change that the helpers made for certain, and how to take it back. */
export type Restoration = {
  command: string[];
  success: 'RESTORED' | 'REMOVED';
  /** Asked again right before the command: somebody else may have changed the same thing since. */
  isStillChanged(snapshot: HelperSnapshot): boolean;
  isRestored(snapshot: HelperSnapshot): boolean;
};

export type Judgement = HelperCleanupItem['status'] | Restoration;

export type HelperStates = {
  /** Before the first session. */
  baseline: HelperSnapshot;
  /** After the latest session. */
  observed?: HelperSnapshot;
  current: HelperSnapshot;
};

/** Judges everything except the helper apps themselves. A change that may be somebody else's stays as it is. */
export function* judgeHelperChanges(states: HelperStates): Generator<[item: string, judgement: Judgement]> {
  const { baseline, current } = states;
  for (const name of HELPER_GLOBAL_SETTINGS) yield [name, judgeSetting(name, states)];
  if (findHelper(baseline, settingsHelper)?.installed) {
    for (const field of ['mockLocation', 'projectMedia'] as const)
      yield [HELPER_APP_OPS[field].replaceAll(':', '.'), judgeAppOp(field, states)];
    for (const name of HELPER_RUNTIME_PERMISSIONS)
      yield [`permission.${name}`, judgePermission(name, states)];
    yield ['original_helper_permissions', 'MANUAL_CHECK_REQUIRED'];
  }
  yield ['notification_listener', judgeListener(baseline, current)];
}

function judgeSetting(
  name: keyof HelperSnapshot['settings'],
  { baseline, current }: HelperStates,
): Judgement {
  const before = baseline.settings[name];
  const now = current.settings[name];
  if (now === before) return 'ALREADY_CLEAN';
  // Users set the animation scales too, and to the same values, so those are never put back.
  if (!name.startsWith('hidden_api_policy') || (now !== '1' && now !== null)) return 'PRESERVED_CHANGED';
  const command = before === null ? ['delete', 'global', name] : ['put', 'global', name, before];
  return {
    command: ['shell', 'settings', ...command],
    success: 'RESTORED',
    isStillChanged: ({ settings }) => settings[name] === now,
    isRestored: ({ settings }) => settings[name] === before,
  };
}

function judgeAppOp(field: keyof typeof HELPER_APP_OPS, { baseline, current }: HelperStates): Judgement {
  if (current[field] === baseline[field]) return 'ALREADY_CLEAN';
  if (current[field] !== 'allow') return 'PRESERVED_CHANGED';
  return {
    command: ['shell', 'appops', 'set', settingsHelper, HELPER_APP_OPS[field], baseline[field]],
    success: 'RESTORED',
    isStillChanged: (snapshot) => snapshot[field] === 'allow',
    isRestored: (snapshot) => snapshot[field] === baseline[field],
  };
}

function judgePermission(
  name: keyof HelperSnapshot['runtimePermissions'],
  { baseline, observed, current }: HelperStates,
): Judgement {
  const before = baseline.runtimePermissions[name];
  const now = current.runtimePermissions[name];
  if (now === before) return 'ALREADY_CLEAN';
  if (before === null) return 'MANUAL_CHECK_REQUIRED';
  if (before || !now || !observed?.runtimePermissions[name]) return 'PRESERVED_CHANGED';
  return {
    command: ['shell', 'pm', 'revoke', '--user', '0', settingsHelper, `android.permission.${name}`],
    success: 'RESTORED',
    isStillChanged: ({ runtimePermissions }) => runtimePermissions[name] === true,
    isRestored: ({ runtimePermissions }) => runtimePermissions[name] === false,
  };
}

function judgeListener(baseline: HelperSnapshot, current: HelperSnapshot): Judgement {
  if (baseline.notificationListener === current.notificationListener) return 'ALREADY_CLEAN';
  if (baseline.notificationListener) return 'PRESERVED_CHANGED';
  return {
    command: ['shell', 'cmd', 'notification', 'disallow_listener', HELPER_NOTIFICATION_LISTENER],
    success: 'RESTORED',
    isStillChanged: ({ notificationListener }) => notificationListener,
    isRestored: ({ notificationListener }) => !notificationListener,
  };
}

/** A helper app is removed only if a session installed it, and in the version that the latest session left. */
export function judgeHelperApp(
  packageName: HelperPackage,
  { baseline, observed, current }: HelperStates,
): Judgement {
  if (findHelper(baseline, packageName)?.installed) return 'PRESERVED_ORIGINAL';
  if (!findHelper(current, packageName)?.installed) return 'ALREADY_CLEAN';
  const left = observed && findHelper(observed, packageName);
  const isAsLeft = (snapshot: HelperSnapshot) => {
    const helper = findHelper(snapshot, packageName);
    return (
      helper?.installed === true &&
      helper.versionCode === left?.versionCode &&
      helper.versionName === left.versionName
    );
  };
  if (!left?.versionCode || !isAsLeft(current)) return 'PRESERVED_CHANGED';
  return {
    command: ['uninstall', packageName],
    success: 'REMOVED',
    isStillChanged: isAsLeft,
    isRestored: (snapshot) => findHelper(snapshot, packageName)?.installed === false,
  };
}
