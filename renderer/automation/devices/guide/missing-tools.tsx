/*
 * Shows which tool for listing a platform's devices is unavailable, and keeps that up to date by
 * refreshing the diagnostics on every inventory event, such as the ones the guide's timer sends.
 */
import { useEffect, useEffectEvent } from 'react';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { onDeviceInventoryChange } from '../../../core/data/computer/device-inventory-event.ts';
import { useDiagnostics } from '../../../core/data/computer/use-diagnostics.ts';
import { DeviceInventoryIssues } from '../engine/device-inventory-issues.tsx';

/** Names the program without which no step of the guide helps, until it is installed. */
export function MissingTools({ platform }: { platform: MobilePlatform }) {
  const { diagnostics, refresh } = useDiagnostics();
  // The effect subscribes once, yet the listener has to call the `refresh` of the latest render.
  const lookAgain = useEffectEvent(refresh);
  useEffect(() => onDeviceInventoryChange(() => lookAgain()), []);
  // Stays undefined until the diagnostics have arrived.
  const missing = diagnostics?.inventoryErrors.filter(
    (issue) => issue.platform === platform && issue.code === 'UNAVAILABLE',
  );
  return <DeviceInventoryIssues issues={missing} />;
}
