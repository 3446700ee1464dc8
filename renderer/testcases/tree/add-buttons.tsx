import { IconFolderPlus, IconPlus } from '@tabler/icons-react';
import type { KeyboardEvent } from 'react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useReturnedFocus } from './focus/use-returned-focus.ts';
import { TestCaseQuickAdd } from './titles/test-case-quick-add.tsx';
import type { RowActions } from './tree-actions.ts';
import { addRowKey } from './tree-rows.ts';

type Props = Pick<RowActions, 'onAddTestCase' | 'onAddSection'> & {
  /** Where things are added; null: outside all sections. */
  sectionId: string | null;
  isFormOpen: boolean;
  setFormOpen: (isOpen: boolean) => void;
  /** Tells the buttons of many sections apart. */
  subject?: string;
  sectionLabel?: MessageKey;
  tabIndex?: number;
};

/** Adds a test case by its title, or a section. */
export function AddButtons(props: Props) {
  const { onAddTestCase, onAddSection, sectionId, isFormOpen, setFormOpen, subject, tabIndex } = props;
  const { sectionLabel = 'testcases.section.addChildTitle' } = props;
  const { t } = useTranslation();
  const nameOf = (label: MessageKey) => subject && `${t(label)}: ${subject}`;
  // The next test case is then one press of Enter away.
  const opener = useReturnedFocus<HTMLButtonElement>(isFormOpen);

  if (isFormOpen && onAddTestCase) {
    return (
      <TestCaseQuickAdd
        rowKey={addRowKey(sectionId)}
        onAdd={(title) => onAddTestCase(sectionId, title)}
        onClose={() => setFormOpen(false)}
      />
    );
  }
  return (
    <div className="vostrel-testcase-tree__add-buttons">
      {onAddTestCase && (
        <button
          ref={opener}
          type="button"
          aria-label={nameOf('testcases.list.addTestCase')}
          tabIndex={tabIndex}
          onClick={() => setFormOpen(true)}
          // The first letter of a title that was meant for the form lands in it, as it opens before the letter is put in.
          onKeyDown={(event) => isLetter(event) && setFormOpen(true)}
        >
          <IconPlus size={14} aria-hidden />
          <span>{t('testcases.list.addTestCase')}</span>
        </button>
      )}
      {onAddSection && (
        <button
          type="button"
          aria-label={nameOf(sectionLabel)}
          tabIndex={tabIndex}
          onClick={() => onAddSection(sectionId)}
        >
          <IconFolderPlus size={14} aria-hidden />
          <span>{t(sectionLabel)}</span>
        </button>
      )}
    </div>
  );
}

const isLetter = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) =>
  key.length === 1 && key !== ' ' && !ctrlKey && !metaKey && !altKey;
