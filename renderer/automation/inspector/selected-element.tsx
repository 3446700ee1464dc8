/*
 * Shows the class, the text and an identifier of one picked element, with a button to use it as a
 * target where onApply is given. All of it depends on whether selectorOf finds a selector for the
 * element among the others on its screen: without one the button is disabled and a text gives the
 * reason.
 */
import { Button, Code, Stack, Text } from '@mantine/core';
import { useId, useMemo } from 'react';
import { selectorOf } from '../../../shared/contracts/devices/element-selector.ts';
import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  element: UiElement;
  /** Everything on the same screen. */
  elements: readonly UiElement[];
  /** Absent where elements are only looked at. */
  onApply: (() => void) | undefined;
  isChecking: boolean;
  disabled: boolean;
};

/** What is known of the element that was picked. */
export function SelectedElement({ element, elements, onApply, isChecking, disabled }: Props) {
  const { t } = useTranslation();
  // Without a selector, the identifier shown falls back to the resource id, then the accessibility
  // id and at last the XPath.
  const selector = useMemo(() => selectorOf(element, elements), [element, elements]);
  // Ties the reason to the disabled button, so that a screen reader can read out why it can't be
  // pressed.
  const reasonId = useId();
  return (
    <Stack gap="xs" align="flex-start">
      <Text size="sm" fw={600} className="vostrel-desktop-inspector__name">
        {element.className}
      </Text>
      {/* Terms of use, for instance, would push the button out of sight. */}
      {element.text && (
        <Text size="sm" lineClamp={6}>
          {element.text}
        </Text>
      )}
      <Code className="vostrel-desktop-inspector__name">
        {selector?.value || element.resourceId || element.accessibilityId || element.xpath}
      </Code>
      {!selector && (onApply || element.isAmbiguous) && (
        <Text size="sm" id={reasonId}>
          {t(onApply ? 'desktopInspector.nameless' : 'desktopInspector.ambiguous')}
        </Text>
      )}
      {onApply && (
        <Button
          onClick={onApply}
          loading={isChecking}
          disabled={disabled || !selector}
          aria-describedby={selector ? undefined : reasonId}
        >
          {t('desktopInspector.applyTarget')}
        </Button>
      )}
    </Stack>
  );
}
