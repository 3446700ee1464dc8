import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import type { DecodePicture } from '../../core/picture.ts';
import type { SessionSelection } from '../run/session-records.ts';
import type { DiscoveryUserAccess } from '../service/discovery-user-access.ts';
import { normalizeAppIcon } from './normalize-app-icon.ts';
import { readAndroidAppIcons } from './read-android-app-icons.ts';
import { readSimulatorAppIcons } from './read-simulator-app-icons.ts';

const readingMs = 8000;

type ExploredApp = Pick<SessionSelection, 'platform' | 'deviceKeySnapshot' | 'packageSnapshot'>;

/** Gives a project without a logo the icon of the app that is explored for it. */
export async function prepareProjectLogo(
  userAccess: Pick<DiscoveryUserAccess, 'createDiscoveryUserStart'>,
  selection: ExploredApp & Pick<SessionSelection, 'projectId'>,
  decodePicture: DecodePicture,
  signal: AbortSignal,
): Promise<void> {
  const start = userAccess.createDiscoveryUserStart(selection.projectId, signal);
  try {
    if (!(await start.needsProjectLogo(signal))) return;
    const icon = await readAppIcon(selection, decodePicture, signal);
    // Without an icon the service finds a logo by itself.
    await start.applyProjectLogo(selection.platform, selection.packageSnapshot, icon, signal);
  } finally {
    start.dispose();
  }
}

/** The icon as a small PNG in Base64. Never fails. */
export async function readAppIcon(
  { platform, deviceKeySnapshot, packageSnapshot }: ExploredApp,
  decodePicture: DecodePicture,
  signal: AbortSignal,
): Promise<string | null> {
  const limited = joinSignals(signal, timeLimit(readingMs));
  const readIcons = platform === 'IOS' ? readSimulatorAppIcons : readAndroidAppIcons;
  try {
    for await (const file of readIcons(deviceKeySnapshot, packageSnapshot, limited)) {
      limited.throwIfAborted();
      const icon = normalizeAppIcon(file, decodePicture);
      if (icon) return icon;
    }
  } catch {}
  return null;
}
