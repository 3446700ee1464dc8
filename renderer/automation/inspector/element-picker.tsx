/*
 * Joins the captured screen with the details of the element picked on it. A pick is stored here
 * and shown beside the picture; applying it goes through `useTargetCheck`, whose failure appears
 * below. While a check runs, the buttons on the screen are disabled, so the selection can't change
 * under it. Without `onTarget` an element can be looked at but not applied.
 */
import { Badge, Group, Text } from '@mantine/core';
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { ScreenCapture, UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { CapturedScreen } from './captured-screen.tsx';
import type { PickedTarget } from './element-target.ts';
import { InspectorFailure } from './inspector-failure.tsx';
import { SelectedElement } from './selected-element.tsx';
import { useTargetCheck } from './use-target-check.ts';

type Props = {
  capture: ScreenCapture;
  onTarget: ((target: PickedTarget) => void) | undefined;
  /** The capture can't be shown. */
  onBroken: () => void;
  /** Called when the capture goes and one of its elements had the focus. */
  onFocusLost: () => void;
  disabled: boolean;
};

/** A captured screen, and the element that was picked on it. */
export function ElementPicker({ capture, onTarget, onBroken, onFocusLost, disabled }: Props) {
  const { t } = useTranslation();
  const [isLoaded, setIsLoaded] = useState(false);
  const [selected, setSelected] = useState<UiElement>();
  const check = useTargetCheck(capture, onTarget);
  const view = useRef<HTMLDivElement>(null);
  // Lets the cleanup below call the newest `onFocusLost`, although its effect runs only once.
  const passFocus = useEffectEvent(onFocusLost);
  // This has to be a layout effect: its cleanup runs before React takes the elements out of the
  // document, when `activeElement` still tells where the focus was. The cleanup of a plain effect
  // could come too late, with the focus already back on the body. The node is copied first because
  // the ref may be null by then.
  useLayoutEffect(() => {
    const { current } = view;
    return () => {
      if (current?.contains(document.activeElement)) passFocus();
    };
  }, []);

  return (
    <div ref={view} className="vostrel-desktop-inspector__capture">
      <CapturedScreen
        capture={capture}
        selected={selected}
        onSelect={(element) => {
          // A failure belongs to the element that was checked, so it must not stay beside the next
          // one.
          check.forgetFailure();
          setSelected(element);
        }}
        onLoad={() => setIsLoaded(true)}
        onError={onBroken}
        disabled={disabled || check.isChecking}
      />
      <div className="vostrel-desktop-inspector__side">
        <Group gap="xs">
          <Text size="sm">
            {t('desktopInspector.frame', {
              width: capture.width,
              height: capture.height,
              count: capture.elements.length,
            })}
          </Text>
          {isLoaded && (
            <Badge variant="light" color="green">
              {t('desktopInspector.captured')}
            </Badge>
          )}
        </Group>
        {selected && (
          <SelectedElement
            element={selected}
            elements={capture.elements}
            onApply={onTarget && (() => void check.apply(selected))}
            isChecking={check.isChecking}
            disabled={disabled}
          />
        )}
        {check.failure !== undefined && <InspectorFailure error={check.failure} />}
        <Text size="xs" c="dimmed">
          {t(onTarget ? 'desktopInspector.bindingNotice' : 'desktopInspector.targetNotice')}
        </Text>
      </div>
    </div>
  );
}
