/*
 * Draws the bar above the records: a search field, a status choice and the buttons for removing
 * and adding test cases. The filter belongs to the parent, and each change hands it a whole new
 * filter object, which comes back as a prop. Removing only reports the click; the parent asks for
 * confirmation first.
 */
import { Button, CloseButton, Select, TextInput } from '@mantine/core';
import { IconListCheck, IconSearch, IconTrash } from '@tabler/icons-react';
import type { Ref } from 'react';
import { RefusableButton } from '../../core/controls/refusable-button.tsx';
import { useReadOnlyReason } from '../../core/controls/use-read-only-reason.ts';
import type { RecordStatus } from '../../core/data/milestones/milestone-records.ts';
import { recordStatusLabelKey } from '../../core/data/test-records/record-status.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { RecordFilter } from './found-records.ts';

type Props = {
  /**
   * The parent scrolls to this element when the page changes, and focuses the first input inside
   * it when the list has run empty. The search field must therefore stay the first input.
   */
  ref: Ref<HTMLDivElement>;
  filter: RecordFilter;
  onFilterChange: (filter: RecordFilter) => void;
  /**
   * Zero disables the remove button, and the number also appears in its label.
   */
  selectedCount: number;
  onRemove: () => void;
  /**
   * Keeps the remove button disabled while a removal runs, so that a second one can't be started
   * from here.
   */
  isRemoving: boolean;
  onEditTestcases: () => void;
  readOnly: boolean;
};

/**
 * The order here is the order of the choices. The satisfies check refuses a value that is no
 * RecordStatus but doesn't notice one that is left out, so a new status has to be added by hand.
 */
const statuses = ['PENDING', 'SUCCESS', 'FAIL'] as const satisfies readonly RecordStatus[];

export function RecordToolbar(props: Props) {
  const { filter, onFilterChange, selectedCount, onRemove, isRemoving, onEditTestcases, readOnly } = props;
  const { t } = useTranslation();
  const refusal = useReadOnlyReason(readOnly);
  // Copies the filter, so that typing or clearing the text leaves the chosen status alone. The
  // status choice does the reverse, and clearing it sets status to null, which means no
  // restriction.
  const search = (text: string) => onFilterChange({ ...filter, text });
  return (
    <div ref={props.ref} className="vostrel-runner-overview__toolbar">
      <TextInput
        className="vostrel-runner-overview__search"
        value={filter.text}
        onChange={(event) => search(event.currentTarget.value)}
        placeholder={t('testRunners.searchPlaceholder')}
        aria-label={t('testRunners.searchPlaceholder')}
        leftSection={<IconSearch size={16} aria-hidden />}
        rightSection={
          filter.text && (
            <CloseButton size="sm" aria-label={t('testcases.search.clear')} onClick={() => search('')} />
          )
        }
      />
      <Select
        w={180}
        data={statuses.map((value) => ({ value, label: t(recordStatusLabelKey(value)) }))}
        value={filter.status}
        onChange={(status) => onFilterChange({ ...filter, status })}
        placeholder={t('testRunners.allStatuses')}
        aria-label={t('testRunners.status')}
        clearable
      />
      <Button
        color="red"
        variant="light"
        leftSection={<IconTrash size={16} aria-hidden />}
        disabled={readOnly || selectedCount === 0 || isRemoving}
        onClick={onRemove}
      >
        {t('testRunners.removeSelected', { count: selectedCount })}
      </Button>
      <RefusableButton
        leftSection={<IconListCheck size={16} aria-hidden />}
        refusal={refusal}
        onClick={onEditTestcases}
      >
        {t('testRunners.addTestcases')}
      </RefusableButton>
    </div>
  );
}
