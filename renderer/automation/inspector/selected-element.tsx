import { Button, Code, Stack, Text } from '@mantine/core';
import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { targetStrategyOf } from './element-target.ts';

type Props = {
  element: UiElement;
  /** Absent where elements are only looked at. */
  onApply: (() => void) | undefined;
  isChecking: boolean;
  disabled: boolean;
};

/** What is known of the element that was picked. */
export function SelectedElement({ element, onApply, isChecking, disabled }: Props) {
  const { t } = useTranslation();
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
        {element.resourceId || element.accessibilityId || element.xpath}
      </Code>
      {element.isAmbiguous && (
        <Text size="sm" c="yellow">
          {t('desktopInspector.ambiguous')}
        </Text>
      )}
      {onApply && (
        <Button onClick={onApply} loading={isChecking} disabled={disabled || !targetStrategyOf(element)}>
          {t('desktopInspector.applyTarget')}
        </Button>
      )}
    </Stack>
  );
}
