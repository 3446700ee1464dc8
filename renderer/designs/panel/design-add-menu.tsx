import { ActionIcon, Button, Menu } from '@mantine/core';
import { IconDeviceMobile, IconPencilPlus, IconPlug, IconPlus, IconSparkles } from '@tabler/icons-react';
import { type Ref, useState } from 'react';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  readOnly?: boolean;
  designCount: number;
  /** A full button in place of the small one. */
  expanded?: boolean;
  buttonRef?: Ref<HTMLButtonElement>;
  /** A dialog lies over the button, so a second Enter must not open the menu again. */
  isCovered?: boolean;
  onAdd?: () => void;
  onCaptureFromApp?: () => void;
  onOpenAi: () => void;
  onOpenFigma: () => void;
};

/** Offers every way to add designs, and to have them connected. */
export function DesignAddMenu({
  readOnly = false,
  designCount,
  expanded = false,
  buttonRef,
  isCovered = false,
  ...actions
}: Props) {
  const { t } = useTranslation();
  const { onAdd, onCaptureFromApp, onOpenAi, onOpenFigma } = actions;
  const [isOpen, setIsOpen] = useState(false);
  return (
    <Menu
      opened={isOpen && !isCovered}
      onChange={(next) => setIsOpen(next && !isCovered)}
      position={expanded ? 'bottom' : 'bottom-end'}
      shadow="md"
    >
      <Menu.Target>
        {expanded ? (
          <Button ref={buttonRef} leftSection={<IconPlus size={16} aria-hidden />} disabled={readOnly}>
            {t('designs.add')}
          </Button>
        ) : (
          <ActionIcon
            ref={buttonRef}
            variant="default"
            size="md"
            aria-label={t('designs.add')}
            disabled={readOnly}
          >
            <IconPlus size={16} aria-hidden />
          </ActionIcon>
        )}
      </Menu.Target>
      <Menu.Dropdown data-design-selection-preserve>
        <Menu.Item
          leftSection={<IconPencilPlus size={16} aria-hidden />}
          disabled={readOnly || !onAdd}
          onClick={onAdd}
        >
          {t('designs.addDetails')}
        </Menu.Item>
        {onCaptureFromApp && (
          <Menu.Item
            leftSection={<IconDeviceMobile size={16} aria-hidden />}
            disabled={readOnly}
            onClick={onCaptureFromApp}
          >
            {t('designs.captureFromApp')}
          </Menu.Item>
        )}
        <Menu.Item leftSection={<IconPlug size={16} aria-hidden />} disabled={readOnly} onClick={onOpenFigma}>
          {t('figmaPlugin.open')}
        </Menu.Item>
        <Menu.Item
          leftSection={<IconSparkles size={16} aria-hidden />}
          disabled={readOnly || designCount < 2}
          onClick={onOpenAi}
        >
          {t('designs.aiConnection.open')}
        </Menu.Item>
      </Menu.Dropdown>
    </Menu>
  );
}
