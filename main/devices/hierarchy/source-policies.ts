import { InspectorError } from './inspector-error.ts';
import { parseUiHierarchy } from './parse-ui-hierarchy.ts';
import { withoutToasts } from './without-toasts.ts';

/** Refuses a screen on which anything belongs to another app, such as a keyboard or a system dialog. */
export async function assertAndroidSourcePackage(source: string, packageName: string): Promise<void> {
  const packages = new Set<string>();
  await parseUiHierarchy(withoutToasts(source), 'android', true, ({ attributes }) => {
    if (attributes.package) packages.add(attributes.package);
  });
  if (packages.size !== 1 || !packages.has(packageName)) throw new InspectorError('SESSION_REQUIRED');
}

/** Refuses a screen that does not show this app alone. An app that tells no bundle id counts as this one. */
export async function assertIosSourceBundle(source: string, bundleId: string): Promise<void> {
  const bundleIds: string[] = [];
  await parseUiHierarchy(source, 'ios', true, ({ name, attributes }) => {
    if (name === 'XCUIElementTypeApplication') bundleIds.push(attributes.bundleId || bundleId);
  });
  if (bundleIds.length !== 1 || bundleIds[0] !== bundleId) throw new InspectorError('SESSION_REQUIRED');
}
