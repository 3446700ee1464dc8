import { Menu } from '@mantine/core';
import { IconDots, IconFolderPlus, IconPencil, IconPlus } from '@tabler/icons-react';
import type { TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RowButton } from '../tree/row-button.tsx';

export type SectionMenuActions = {
  onAddSection?: (parentSectionId: string | null) => void;
  onAddTestCase?: (sectionId: string) => void;
  onEditSection?: (section: TestCaseSection) => void;
};

type Props = SectionMenuActions & {
  section: TestCaseSection;
  isReachable: boolean;
};

export function SectionMenu({ section, isReachable, onAddTestCase, onAddSection, onEditSection }: Props) {
  const { t } = useTranslation();
  if (!onAddTestCase && !onAddSection && !onEditSection) return null;
  return (
    <Menu position="bottom-end" shadow="md" withinPortal>
      <Menu.Target>
        <RowButton
          label={t('testcases.section.menu')}
          subject={section.title}
          isReachable={isReachable}
          isQuiet
          onPointerDown={(event) => event.stopPropagation()}
        >
          <IconDots size={15} aria-hidden />
        </RowButton>
      </Menu.Target>
      <Menu.Dropdown onClick={(event) => event.stopPropagation()}>
        {onAddTestCase && (
          <Menu.Item leftSection={<IconPlus size={14} />} onClick={() => onAddTestCase(section.id)}>
            {t('testcases.list.addTestCase')}
          </Menu.Item>
        )}
        {onAddSection && (
          <Menu.Item leftSection={<IconFolderPlus size={14} />} onClick={() => onAddSection(section.id)}>
            {t('testcases.section.addChildTitle')}
          </Menu.Item>
        )}
        {onEditSection && (
          <Menu.Item leftSection={<IconPencil size={14} />} onClick={() => onEditSection(section)}>
            {t('testcases.section.rename')}
          </Menu.Item>
        )}
      </Menu.Dropdown>
    </Menu>
  );
}
