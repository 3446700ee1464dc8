import { Popover, Text } from '@mantine/core';
import { IconCheck, IconFolderFilled } from '@tabler/icons-react';
import { type SyntheticEvent, useState } from 'react';
import type { TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { readSectionColor, SECTION_COLOR_PALETTE } from './section-colors.ts';
import './section-color-picker.css';

type Props = {
  section: TestCaseSection;
  onChange?: (section: TestCaseSection, color: string) => void;
  size?: number;
  disabled?: boolean;
  tabIndex?: number;
};

const colorNames = {
  '#7950F2': 'violet',
  '#4C6EF5': 'indigo',
  '#228BE6': 'blue',
  '#12B886': 'teal',
  '#40C057': 'green',
  '#FAB005': 'yellow',
  '#FD7E14': 'orange',
  '#FA5252': 'red',
} as const satisfies Record<(typeof SECTION_COLOR_PALETTE)[number], string>;

const part = (name: string) => `vostrel-section-color__${name}`;

/** Keeps a press from dragging or selecting the row that the control stands in. */
const stayHere = {
  onPointerDown: (event: SyntheticEvent) => event.stopPropagation(),
  onClick: (event: SyntheticEvent) => event.stopPropagation(),
};

/** A section's folder in its colour, which opens the palette when the colour can be changed. */
export function SectionColorPicker({ section, onChange, size = 20, disabled = false, tabIndex }: Props) {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  const isActive = Boolean(onChange) && !disabled;
  const current = readSectionColor(section);

  function choose(color: string): void {
    setIsOpen(false);
    if (color.toLowerCase() !== current.toLowerCase()) onChange?.(section, color);
  }

  return (
    <Popover opened={isOpen && isActive} onChange={setIsOpen} position="bottom-start" trapFocus returnFocus>
      <Popover.Target>
        <button
          type="button"
          className={part('trigger')}
          aria-label={`${t('testcases.sectionColor.change')}: ${section.title}`}
          aria-disabled={!isActive}
          data-tooltip={isActive ? t('testcases.sectionColor.change') : undefined}
          tabIndex={isActive ? tabIndex : -1}
          onPointerDown={stayHere.onPointerDown}
          onClick={(event) => {
            event.stopPropagation();
            if (isActive) setIsOpen(!isOpen);
          }}
        >
          <IconFolderFilled size={size} color={current} aria-hidden />
        </button>
      </Popover.Target>
      <Popover.Dropdown className={part('popup')} {...stayHere}>
        <Text size="xs" fw={600} mb={8}>
          {t('testcases.sectionColor.title')}
        </Text>
        <div className={part('palette')}>
          {SECTION_COLOR_PALETTE.map((color) => {
            const isCurrent = color.toLowerCase() === current.toLowerCase();
            return (
              <button
                key={color}
                type="button"
                className={part('swatch')}
                style={{ background: color }}
                aria-label={t(`testcases.sectionColor.${colorNames[color]}`)}
                aria-pressed={isCurrent}
                onClick={() => choose(color)}
              >
                {isCurrent && <IconCheck size={14} stroke={3} aria-hidden />}
              </button>
            );
          })}
        </div>
      </Popover.Dropdown>
    </Popover>
  );
}
