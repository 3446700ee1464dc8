/*
 * Has the desktop bridge validate a picked element against its open capture, and passes the result
 * to onTarget. A failure is kept in state for the caller to show, until the next check starts or
 * forgetFailure is called.
 */
import { useEffect, useRef, useState } from 'react';
import { selectorOf } from '../../../shared/contracts/devices/element-selector.ts';
import type { ScreenCapture, UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import { getDesktopBridge } from '../../core/transport/get-desktop-bridge.ts';
import type { PickedTarget } from './element-target.ts';

/** Looks for an element on the device, and hands it on when it is found. */
export function useTargetCheck(
  { captureId, expiresAt, elements }: ScreenCapture,
  onTarget: ((target: PickedTarget) => void) | undefined,
) {
  const [isChecking, setIsChecking] = useState(false);
  const [failure, setFailure] = useState<unknown>();
  // A ref changes at once, while isChecking changes with the next render; a second click in
  // between is stopped by the ref.
  const isRunning = useRef(false);
  const isGone = useRef(false);
  useEffect(() => {
    // Needed as React's strict mode runs the cleanup once and then the effect again, with the same
    // refs.
    isGone.current = false;
    return () => {
      isGone.current = true;
    };
  }, []);

  return {
    isChecking,
    failure,
    forgetFailure: () => setFailure(undefined),
    apply: async (element: UiElement) => {
      const selector = selectorOf(element, elements);
      if (!selector || isRunning.current) return;
      isRunning.current = true;
      setIsChecking(true);
      setFailure(undefined);
      try {
        const elementId = element.id;
        const target = await getDesktopBridge().validateInspectorTarget({
          captureId,
          elementId,
          strategy: selector.strategy,
        });
        // Nobody is waiting for the target after unmounting; the finally block still runs.
        if (isGone.current) return;
        // The capture can expire during the check. Throwing sends this through the catch below,
        // like a failure from the bridge.
        if (Date.now() >= expiresAt) throw new Error('INSPECTOR_STALE_CAPTURE');
        onTarget?.({ ...target, elementId });
      } catch (error) {
        setFailure(error);
      } finally {
        isRunning.current = false;
        setIsChecking(false);
      }
    },
  };
}
